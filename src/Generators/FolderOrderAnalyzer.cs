using System.Collections.Immutable;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;
using Microsoft.CodeAnalysis.Diagnostics;

namespace Kesh.Generators;

/// <summary>
/// Makes sure that the code in each of the client's folders uses only that folder and those before it in
/// <see cref="Order"/>. Using a type or namespace from a later folder is an error.
/// </summary>
[DiagnosticAnalyzer(LanguageNames.CSharp)]
public sealed class FolderOrderAnalyzer : DiagnosticAnalyzer
{
    private const string Owner = "Kesh.Client";

    private static readonly ImmutableArray<string> Order = ImmutableArray.Create(
        "Foundation", "User", "Ui", "Records", "Platform", "Meta", "Battle", "DevTools", "App");

    private static readonly DiagnosticDescriptor WrongWay = new(
        "KESH002",
        "Against the order of the folders",
        "{0} belongs to {1}, which {2} may not use: move down what both need, or hand it in",
        "Structure",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true);

    private static readonly DiagnosticDescriptor Unplaced = new(
        "KESH004",
        "A folder without a place",
        "{0} has no place in the order of the client's folders",
        "Structure",
        DiagnosticSeverity.Error,
        isEnabledByDefault: true);

    public override ImmutableArray<DiagnosticDescriptor> SupportedDiagnostics { get; } = ImmutableArray.Create(WrongWay, Unplaced);

    public override void Initialize(AnalysisContext context)
    {
        context.ConfigureGeneratedCodeAnalysis(GeneratedCodeAnalysisFlags.None);
        context.EnableConcurrentExecution();
        context.RegisterCompilationStartAction(static start =>
        {
            // Only the client's own project is checked, because tests and executables may use everything.
            if (start.Compilation.AssemblyName == Owner)
            {
                start.RegisterSyntaxNodeAction(CheckType, SyntaxKind.IdentifierName, SyntaxKind.GenericName);
                start.RegisterSyntaxNodeAction(CheckUsing, SyntaxKind.UsingDirective);
                start.RegisterSyntaxNodeAction(
                    CheckPlace, SyntaxKind.FileScopedNamespaceDeclaration, SyntaxKind.NamespaceDeclaration);
            }
        });
    }

    private static void CheckType(SyntaxNodeAnalysisContext context)
    {
        if (context.Node.FirstAncestorOrSelf<UsingDirectiveSyntax>() == null
            && context.SemanticModel.GetSymbolInfo(context.Node, context.CancellationToken).Symbol is INamedTypeSymbol type)
        {
            Check(context, type.Name, type.ContainingNamespace?.ToDisplayString());
        }
    }

    /// <summary>
    /// Checks a using directive. Without this check, code could call extension methods from a later folder, because
    /// such calls don't name the type.
    /// </summary>
    private static void CheckUsing(SyntaxNodeAnalysisContext context)
    {
        var name = ((UsingDirectiveSyntax)context.Node).NamespaceOrType.ToString();
        Check(context, name, name);
    }

    private static void CheckPlace(SyntaxNodeAnalysisContext context)
    {
        var name = ((BaseNamespaceDeclarationSyntax)context.Node).Name;
        if (FindFolder(name.ToString()) is { } folder && Order.IndexOf(folder) < 0)
        {
            context.ReportDiagnostic(Diagnostic.Create(Unplaced, name.GetLocation(), folder));
        }
    }

    private static void Check(SyntaxNodeAnalysisContext context, string what, string? used)
    {
        if (FindFolder(used) is { } usedFolder && FindFolder(FindNamespace(context.Node)) is { } userFolder
            && Order.IndexOf(usedFolder) > Order.IndexOf(userFolder))
        {
            context.ReportDiagnostic(Diagnostic.Create(WrongWay, context.Node.GetLocation(), what, usedFolder, userFolder));
        }
    }

    /// <summary>
    /// Returns the namespace that the node's file declares, even for a using directive outside of it.
    /// </summary>
    private static string? FindNamespace(SyntaxNode node) =>
        (node.SyntaxTree.GetRoot() as CompilationUnitSyntax)?.Members.OfType<BaseNamespaceDeclarationSyntax>().FirstOrDefault()?.Name.ToString();

    /// <summary>
    /// Returns the client's top folder that contains the namespace, or null if the namespace isn't part of the client.
    /// </summary>
    private static string? FindFolder(string? name) =>
        name != null && name.StartsWith(Owner + ".", StringComparison.Ordinal) ? name.Split('.')[2] : null;
}
