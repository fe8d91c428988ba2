using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;
using System.Collections.Immutable;

namespace Kesh.Generators;

/// <summary>
/// Keeps the folders of one project in order, as projects are kept: a table says who may not use whom, and naming a type
/// of such a folder doesn't compile.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class FolderOrderAnalyzer : DiagnosticAnalyzer
{
    /// <summary>A folder, and the only ones that may use it besides itself.</summary>
    private static readonly ImmutableArray<(string Folder, string[] Users)> Rules = ImmutableArray.Create(
        ("Kesh.Client.App", new[] { "Kesh.Client.DevTools" }),
        ("Kesh.Client.DevTools", new[] { "Kesh.Client.App" }));

    private static readonly DiagnosticDescriptor WrongWay = new(
        "KESH002",
        "Against the order of the folders",
        "{0} belongs to {1}, which only {2} may use: move down what others need, or hand it in",
        "Structure",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics { get; } = ImmutableArray.Create(WrongWay);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(static start =>
        {
            // Only the project that owns the folders: tests and executables may use everything.
            if (start.Compilation.AssemblyName == "Kesh.Client")
            {
                start.RegisterSyntaxNodeAction(Check, SyntaxKind.IdentifierName, SyntaxKind.GenericName);
            }
        });
    }

    private static void Check(SyntaxNodeAnalysisContext context)
    {
        var user = context.ContainingSymbol?.ContainingNamespace?.ToDisplayString();
        if (user is null or "" || context.Node.FirstAncestorOrSelf<UsingDirectiveSyntax>() != null
            || context.SemanticModel.GetSymbolInfo(context.Node, context.CancellationToken).Symbol is not INamedTypeSymbol type)
        {
            return;
        }

        var used = type.ContainingNamespace?.ToDisplayString() ?? "";
        foreach (var (folder, users) in Rules)
        {
            if (IsIn(used, folder) && !IsIn(user, folder) && !users.Any(allowed => IsIn(user, allowed)))
            {
                context.ReportDiagnostic(Diagnostic.Create(
                    WrongWay, context.Node.GetLocation(), type.Name, folder, string.Join(" and ", users)));
            }
        }
    }

    private static bool IsIn(string name, string folder) =>
        name.StartsWith(folder, StringComparison.Ordinal) && (name.Length == folder.Length || name[folder.Length] == '.');
}
