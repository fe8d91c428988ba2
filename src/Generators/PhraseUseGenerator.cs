/*
 * Finds phrase codes in two stages, so that the semantic model is asked only about nodes that pass
 * a cheap test of their syntax. CodeIn and IsLikeCode make this first choice, then HandedOver
 * looks up parameter names for the arguments, and Find turns each hit into lines of text. These
 * lines are plain strings, which the incremental pipeline can compare by value to skip work.
 * Finally, Write merges them into the class PhraseUses, but only in a project that itself declares
 * the window type.
 */
using System.Collections.Generic;
using System.Collections.Immutable;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>
/// Lists the codes of the phrases that the source code uses, with file and line. With this list, authors notice when
/// they rename a phrase that is still used. A text counts as a code if it is given to a method, member, variable or
/// parameter whose name ends with the word "phrase".
/// </summary>
[Generator]
public sealed class PhraseUseGenerator : IIncrementalGenerator
{
    private const string Window = "Kesh.Client.Ui.Screens.Window";

    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        // The cast to ArgumentSyntax holds because a node without a result from CodeIn can only
        // have passed the first function as an argument. An empty text means that nothing was
        // found and is filtered out.
        var uses = context.SyntaxProvider
            .CreateSyntaxProvider(
                static (node, _) => CodeIn(node) != null || node is ArgumentSyntax { Expression: var argument } && Choices(argument).Any(IsLikeCode),
                static (found, stop) => (CodeIn(found.Node) ?? HandedOver((ArgumentSyntax)found.Node, found.SemanticModel, stop)) is { } code
                    ? Find(code, found.SemanticModel) : "")
            .Where(static found => found.Length > 0);
        // This looks only in the project's own assembly, so a project that merely references the
        // client gets no list. Reducing the compilation to a bool keeps an edit from causing new
        // output by itself.
        var hasWindows = context.CompilationProvider.Select(
            static (compilation, _) => compilation.Assembly.GetTypeByMetadataName(Window) != null);
        context.RegisterSourceOutput(uses.Collect().Combine(hasWindows), static (output, all) =>
        {
            if (all.Right)
            {
                output.AddSource("PhraseUses.g.cs", Write(all.Left));
            }
        });
    }

    /// <summary>
    /// Decides by syntax alone, because it also runs as the quick filter. Of a call, only the first
    /// argument counts here; other arguments are left to HandedOver. A property whose getter has a
    /// block body gives null.
    /// </summary>
    private static ExpressionSyntax? CodeIn(SyntaxNode node) => node switch
    {
        InvocationExpressionSyntax call when IsPhrase(NameOf(call.Expression)) => call.ArgumentList.Arguments.FirstOrDefault()?.Expression,
        AssignmentExpressionSyntax assignment when IsPhrase(NameOf(assignment.Left)) => assignment.Right,
        VariableDeclaratorSyntax { Initializer.Value: var value } variable when IsPhrase(variable.Identifier.Text) => value,
        ParameterSyntax { Default.Value: var value } parameter when IsPhrase(parameter.Identifier.Text) => value,
        PropertyDeclarationSyntax property when IsPhrase(property.Identifier.Text) => property.ExpressionBody?.Expression ?? property.Initializer?.Value,
        _ => null,
    };

    /// <summary>
    /// Whether the expression is a text that could be a code. This quick test saves asking the compiler about every
    /// argument.
    /// </summary>
    private static bool IsLikeCode(ExpressionSyntax expression) => expression is LiteralExpressionSyntax { Token.Value: string { Length: > 3 } text }
        && char.IsLetter(text[0]) && text.All(static letter => char.IsLetterOrDigit(letter) || letter == '_');

    private static ExpressionSyntax? HandedOver(ArgumentSyntax argument, SemanticModel model, CancellationToken stop)
    {
        // Indexers have another kind of argument list and are left out, but constructor calls are
        // included.
        if (argument.Parent is not ArgumentListSyntax { Parent: { } call } list || model.GetSymbolInfo(call, stop).Symbol is not IMethodSymbol method)
        {
            return null;
        }

        var place = list.Arguments.IndexOf(argument);
        // A name written at the argument wins over its position, since named arguments may be out
        // of order. Further values of a params array can lie beyond the last parameter; they get
        // an empty name, which IsPhrase rejects.
        var name = argument.NameColon?.Name.Identifier.Text ?? (place < method.Parameters.Length ? method.Parameters[place].Name : "");
        return IsPhrase(name) ? argument.Expression : null;
    }

    /// <summary>
    /// Case matters: "titlePhrase" and "phrase" pass, but "paraphrase" doesn't.
    /// </summary>
    private static bool IsPhrase(string name) => name.EndsWith("Phrase") || name == "phrase";

    private static string NameOf(ExpressionSyntax expression) => expression switch
    {
        MemberAccessExpressionSyntax member => member.Name.Identifier.Text,
        MemberBindingExpressionSyntax member => member.Name.Identifier.Text,
        IdentifierNameSyntax own => own.Identifier.Text,
        _ => "",
    };

    /// <summary>
    /// Returns a line such as "Code File.cs:12" for each constant value that the expression can have.
    /// </summary>
    private static string Find(ExpressionSyntax expression, SemanticModel model)
    {
        var place = expression.GetLocation().GetLineSpan();
        return string.Join("\n", Choices(expression)
            .Where(static choice => choice is LiteralExpressionSyntax or IdentifierNameSyntax or MemberAccessExpressionSyntax)
            .Select(choice => model.GetConstantValue(choice).Value as string)
            .Where(static code => !string.IsNullOrEmpty(code))
            .Select(code => $"{code} {Path.GetFileName(place.Path)}:{place.StartLinePosition.Line + 1}"));
    }

    /// <summary>
    /// Splits an expression into the values it can result in, going down through nested branches.
    /// Conditions aren't included, because their texts never become the value.
    /// </summary>
    private static IEnumerable<ExpressionSyntax> Choices(ExpressionSyntax expression) => expression switch
    {
        ParenthesizedExpressionSyntax inner => Choices(inner.Expression),
        ConditionalExpressionSyntax either => Choices(either.WhenTrue).Concat(Choices(either.WhenFalse)),
        BinaryExpressionSyntax either when either.IsKind(SyntaxKind.CoalesceExpression) => Choices(either.Left).Concat(Choices(either.Right)),
        SwitchExpressionSyntax cases => cases.Arms.SelectMany(static arm => Choices(arm.Expression)),
        _ => [expression],
    };

    private static string Write(ImmutableArray<string> uses)
    {
        // The same use can be found twice: in SetPhrase("Title"), both the call and the argument
        // match if the parameter is named "phrase". Ordinal sorting keeps the output independent
        // of the order of files and of the machine's culture.
        var all = uses.SelectMany(static use => use.Split('\n')).Distinct().OrderBy(static use => use, System.StringComparer.Ordinal);
        return new StringBuilder("""
            #nullable enable
            namespace Kesh.Client.Ui.Tools;

            internal static class PhraseUses
            {
                public static string[] All =>
                [

            """)
            .Append(string.Concat(all.Select(static use => $"        {SymbolDisplay.FormatLiteral(use, true)},\n")))
            .Append("    ];\n}\n")
            .ToString();
    }
}
