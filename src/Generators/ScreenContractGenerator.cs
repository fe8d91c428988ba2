using System.Collections.Immutable;
using System.Text;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>
/// Lists the roles that each window or other component uses, with file and line. Code finds the elements of a screen by
/// their roles, so the component's XML file must contain them.
/// </summary>
/// <remarks>
/// Code that also works without the role, as in <c>HasState(…)</c>, is left out. If the code fills values into the
/// phrase of a text, the text's role is listed as "PhraseOf.Title" instead of "TextRole.Title".
/// </remarks>
[Generator]
public sealed class ScreenContractGenerator : IIncrementalGenerator
{
    private const string Component = "Kesh.Engine.Tree.Component";
    private const string Window = "Kesh.Client.Ui.Screens.Window";

    private static readonly HashSet<string> Roles =
    [
        "ButtonRole", "TextRole", "ImageRole", "StateRole", "ContainerRole", "InnerRefRole", "ObjectRole", "ToggleRole", "SliderRole",
        "DropdownRole", "ScrollerRole", "ScrollerItemRole", "AnimatorRole", "VideoPlayerRole", "TextInputRole",
    ];

    /// <summary>Beginnings of the names of methods that a component calls on its own view.</summary>
    private static readonly string[] OwnMethods = ["Get", "Set", "On", "CloseOn", "AddTabs", "Finish"];

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var uses = context.SyntaxProvider.CreateSyntaxProvider(
                static (node, _) => node is ClassDeclarationSyntax { Parent: BaseNamespaceDeclarationSyntax },
                static (found, stop) =>
                    found.SemanticModel.GetDeclaredSymbol(found.Node, stop) is INamedTypeSymbol type && IsComponent(type)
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

    private static bool IsComponent(INamedTypeSymbol type)
    {
        for (var above = type.BaseType; above != null; above = above.BaseType)
        {
            if (above.ToDisplayString() == Component)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// Returns a line such as "ButtonRole.Ok RoundWindow.cs:12 own" for each role. The last word is "own" if the
    /// component's own view must have the role, and "any" if it can also be another view in the same file.
    /// </summary>
    private static string Find(ClassDeclarationSyntax declaration)
    {
        var file = Path.GetFileName(declaration.SyntaxTree.FilePath);
        var found = new Dictionary<string, string>();
        foreach (var access in declaration.DescendantNodes(static node => node is not AttributeListSyntax).OfType<MemberAccessExpressionSyntax>())
        {
            if (access.Expression is IdentifierNameSyntax { Identifier.Text: var kind } && Roles.Contains(kind) && !IsOnlyAsked(access))
            {
                var role = $"{(CallOf(access) == "SetTextValues" ? "PhraseOf" : kind)}.{access.Name.Identifier.Text}";
                var scope = IsOnOwnView(access) ? "own" : "any";
                if (!found.ContainsKey(role + scope))
                {
                    var line = access.GetLocation().GetLineSpan().StartLinePosition.Line + 1;
                    found.Add(role + scope, $"{role} {file}:{line} {scope}");
                }
            }
        }

        return string.Join("\n", found.Values);
    }

    private static bool IsOnOwnView(MemberAccessExpressionSyntax role) =>
        role.Parent is ArgumentSyntax { Parent: ArgumentListSyntax { Parent: InvocationExpressionSyntax call } } && call.Expression switch
        {
            IdentifierNameSyntax name => OwnMethods.Any(name.Identifier.Text.StartsWith),
            MemberAccessExpressionSyntax member => member.Expression.ToString() is "this" or "Refs" or "_refs",
            _ => false,
        };

    private static bool IsOnlyAsked(MemberAccessExpressionSyntax access)
    {
        if (CallOf(access) is not { } name)
        {
            // Code that only compares with a role also works if the XML file doesn't contain this role.
            return access.Parent is BinaryExpressionSyntax or ConstantPatternSyntax or CaseSwitchLabelSyntax;
        }

        return name.StartsWith("Has") || name.StartsWith("TryGet") ||
            ((ArgumentListSyntax)access.Parent!.Parent!).Arguments.Any(static a => a.Expression.ToString() == "true");
    }

    /// <summary>Returns the name of the method that gets the role as an argument, or null.</summary>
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
