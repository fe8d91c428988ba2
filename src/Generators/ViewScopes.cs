using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>
/// Finds out on which view the code uses a role. The result is <see cref="Own"/> for the component's own view, the role
/// of an inner view, container or list row, or <see cref="Unknown"/>.
/// </summary>
internal static class ViewScopes
{
    public const string Own = "own";
    public const string Unknown = "any";

    private const int DeepestDeclaration = 5;

    /// <summary>Beginnings of the names of methods that a window calls on its own view.</summary>
    private static readonly string[] OwnMethods = ["Get", "Set", "On", "CloseOn", "AddTabs", "Finish"];

    public static IEnumerable<string> Of(MemberAccessExpressionSyntax role)
    {
        if (role.Parent is not ArgumentSyntax { Parent: ArgumentListSyntax { Parent: InvocationExpressionSyntax call } })
        {
            return [Unknown];
        }

        return call.Expression switch
        {
            IdentifierNameSyntax name => [OwnMethods.Any(name.Identifier.Text.StartsWith) ? Own : Unknown],
            MemberAccessExpressionSyntax member => OfView(member.Expression, 0),
            MemberBindingExpressionSyntax => OfView(call.FirstAncestorOrSelf<ConditionalAccessExpressionSyntax>()!.Expression, 0),
            _ => [Unknown],
        };
    }

    private static IEnumerable<string> OfView(ExpressionSyntax view, int depth) => depth > DeepestDeclaration ? [Unknown] : view switch
    {
        PostfixUnaryExpressionSyntax certain => OfView(certain.Operand, depth),
        ParenthesizedExpressionSyntax inside => OfView(inside.Expression, depth),
        ThisExpressionSyntax => [Own],
        IdentifierNameSyntax { Identifier.Text: "Refs" or "_refs" } => [Own],
        IdentifierNameSyntax name => OfName(name, depth + 1),

        // The view of a list's row counts as the row itself.
        MemberAccessExpressionSyntax { Name.Identifier.Text: "View" } row => OfView(row.Expression, depth),
        InvocationExpressionSyntax call when FindRole(call.ArgumentList, "InnerRefRole") is { } inner => [inner],
        _ => [Unknown],
    };

    /// <summary>Finds the view that a variable or parameter refers to.</summary>
    private static IEnumerable<string> OfName(IdentifierNameSyntax name, int depth)
    {
        var text = name.Identifier.Text;
        foreach (var around in name.Ancestors())
        {
            switch (around)
            {
                case SimpleLambdaExpressionSyntax lambda when lambda.Parameter.Identifier.Text == text:
                    return [OfCallback(lambda)];
                case ParenthesizedLambdaExpressionSyntax lambda when lambda.ParameterList.Parameters.Any(p => p.Identifier.Text == text):
                    return [OfCallback(lambda)];
                case MethodDeclarationSyntax method when method.ParameterList.Parameters.Any(p => p.Identifier.Text == text):
                    return OfMethod(method);
                case MethodDeclarationSyntax method:
                    return FindValue(method, text) is { } value ? OfView(value, depth) : [Unknown];
            }
        }

        return [Unknown];
    }

    private static IEnumerable<string> OfMethod(MethodDeclarationSyntax method)
    {
        var uses = method.Parent!.DescendantNodes().OfType<ArgumentSyntax>()
            .Where(argument => argument.Expression is IdentifierNameSyntax name && name.Identifier.Text == method.Identifier.Text)
            .Select(argument => OfCallback(argument.Expression)).Distinct().ToList();
        return uses.Count > 0 ? uses : [Unknown];
    }

    /// <summary>
    /// Returns the role of the list row that the callback fills, or of the container whose items it fills.
    /// </summary>
    private static string OfCallback(ExpressionSyntax callback)
    {
        if (callback.Parent is not ArgumentSyntax { Parent: ArgumentListSyntax { Parent: InvocationExpressionSyntax call } arguments })
        {
            return Unknown;
        }

        return FindRole(arguments, "ScrollerItemRole") ?? FindRole(call.Expression, "ContainerRole") ??
            (RootOf(call.Expression) is { } name && call.FirstAncestorOrSelf<MethodDeclarationSyntax>() is { } method &&
                FindValue(method, name) is { } value ? FindRole(value, "ContainerRole") : null) ?? Unknown;
    }

    private static string? RootOf(ExpressionSyntax expression) =>
        expression.DescendantNodesAndSelf().OfType<IdentifierNameSyntax>().FirstOrDefault()?.Identifier.Text;

    /// <summary>Returns the value that the method assigns to a variable, by "var x = …" or "… is { } x".</summary>
    private static ExpressionSyntax? FindValue(MethodDeclarationSyntax method, string variable)
    {
        foreach (var node in method.DescendantNodes())
        {
            if (node is VariableDeclaratorSyntax { Initializer: { } given } declared && declared.Identifier.Text == variable)
            {
                return given.Value;
            }

            if (node is SingleVariableDesignationSyntax named && named.Identifier.Text == variable &&
                named.FirstAncestorOrSelf<IsPatternExpressionSyntax>() is { } test)
            {
                return test.Expression;
            }
        }

        return null;
    }

    /// <summary>
    /// Returns the first role of this kind, such as "ContainerRole.Items", or null. Lambdas are skipped, because they
    /// use other views.
    /// </summary>
    private static string? FindRole(SyntaxNode node, string kind) => node
        .DescendantNodesAndSelf(static inner => inner is not LambdaExpressionSyntax).OfType<MemberAccessExpressionSyntax>()
        .FirstOrDefault(access => access.Expression is IdentifierNameSyntax { Identifier.Text: var text } && text == kind)?.ToString();
}
