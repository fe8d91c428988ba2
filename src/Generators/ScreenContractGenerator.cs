using System.Collections.Immutable;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>
/// Notes for each window or other component which roles its code names, and where: what its file must have. Questions such as
/// <c>HasState(…)</c> and quiet ones need no answer. Texts whose phrases get values are noted as "PhraseOf.Title".
/// </summary>
[Generator]
public sealed class ScreenContractGenerator : IIncrementalGenerator
{
    private const string Window = "Kesh.Client.Ui.Screens.Window";

    private static readonly HashSet<string> Roles =
    [
        "ButtonRole", "TextRole", "ImageRole", "StateRole", "ContainerRole", "InnerRefRole", "ObjectRole", "ToggleRole", "SliderRole",
        "DropdownRole", "ScrollerRole", "ScrollerItemRole", "AnimatorRole", "VideoPlayerRole", "TextInputRole",
    ];

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var uses = context.SyntaxProvider.CreateSyntaxProvider(
                static (node, _) => node is ClassDeclarationSyntax { Parent: BaseNamespaceDeclarationSyntax },
                static (found, stop) => found.SemanticModel.GetDeclaredSymbol(found.Node, stop) is INamedTypeSymbol type && type.IsComponent()
                    ? (type.Name, Uses: Find((ClassDeclarationSyntax)found.Node))
                    : default)
            .Where(static found => found.Uses is { Length: > 0 });
        var hasWindows = context.CompilationProvider.Select(
            static (compilation, _) => compilation.Assembly.GetTypeByMetadataName(Window) != null);
        context.RegisterSourceOutput(uses.Collect().Combine(hasWindows), static (output, all) =>
        {
            if (all.Right)
            {
                output.AddSource("ScreenContracts.g.cs", Write(all.Left));
            }
        });
    }

    /// <summary>"ButtonRole.Ok RoundWindow.cs:12 own", once for each role and view; see <see cref="ViewScopes"/>.</summary>
    private static string Find(ClassDeclarationSyntax declaration)
    {
        var file = Path.GetFileName(declaration.SyntaxTree.FilePath);
        var found = new Dictionary<string, string>();
        foreach (var access in declaration.DescendantNodes(static node => node is not AttributeListSyntax).OfType<MemberAccessExpressionSyntax>())
        {
            if (access.Expression is IdentifierNameSyntax { Identifier.Text: var kind } && Roles.Contains(kind) && !IsOnlyAsked(access))
            {
                var role = $"{(CallOf(access) == "SetTextValues" ? "PhraseOf" : kind)}.{access.Name.Identifier.Text}";
                foreach (var scope in ViewScopes.Of(access))
                {
                    if (!found.ContainsKey(role + scope))
                    {
                        var line = access.GetLocation().GetLineSpan().StartLinePosition.Line + 1;
                        found.Add(role + scope, $"{role} {file}:{line} {scope}");
                    }
                }
            }
        }

        return string.Join("\n", found.Values);
    }

    private static bool IsOnlyAsked(MemberAccessExpressionSyntax access)
    {
        if (CallOf(access) is not { } name)
        {
            // Comparisons and the like speak of roles that stand elsewhere.
            return access.Parent is BinaryExpressionSyntax or ConstantPatternSyntax or CaseSwitchLabelSyntax;
        }

        return name.StartsWith("Has") || name.StartsWith("TryGet") ||
            ((ArgumentListSyntax)access.Parent!.Parent!).Arguments.Any(static a => a.Expression.ToString() == "true");
    }

    /// <summary>The name of the method to which the role is handed.</summary>
    private static string? CallOf(MemberAccessExpressionSyntax role) =>
        role.Parent is not ArgumentSyntax { Parent: ArgumentListSyntax { Parent: InvocationExpressionSyntax call } } ? null : call.Expression switch
        {
            MemberAccessExpressionSyntax member => member.Name.Identifier.Text,
            MemberBindingExpressionSyntax member => member.Name.Identifier.Text,
            IdentifierNameSyntax own => own.Identifier.Text,
            _ => "",
        };

    private static string Write(ImmutableArray<(string Name, string Uses)> windows)
    {
        var code = new StringBuilder("""
            #nullable enable
            namespace Kesh.Client.Ui.Tools;

            internal static class ScreenContracts
            {
                public static string[] Of(string component) => component switch
                {

            """);
        foreach (var window in windows.GroupBy(w => w.Name).OrderBy(g => g.Key, System.StringComparer.Ordinal))
        {
            var uses = window.SelectMany(w => w.Uses.Split('\n')).OrderBy(use => use, System.StringComparer.Ordinal);
            code.AppendLine($"        \"{window.Key}\" => [{string.Join(", ", uses.Select(use => $"\"{use}\""))}],");
        }

        return code.Append("""
                    _ => [],
                };
            }

            """).ToString();
    }
}
