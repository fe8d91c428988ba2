/*
 * Checks that the view on which a role is used can be told from the syntax alone. Each case is put
 * into a small class that is parsed but never compiled, so its names needn't exist, and
 * ViewScopes.Of gets the node of the role.
 */
using Microsoft.CodeAnalysis.CSharp;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Kesh.Generators;

/// <summary>Tests which view is found for a role in a window's code. Each case uses one text role.</summary>
public sealed class ViewScopesTests
{
    /// <summary>
    /// A call without a view means the window's own, and a variable or lambda parameter is followed
    /// back to where its view came from. Fill is used by two calls and so gives both, in their
    /// order. A view handed to unknown code gives "any".
    /// </summary>
    [Theory]
    [InlineData("SetText(TextRole.Title, name);", "own")]
    [InlineData("Refs.SetText(TextRole.Title, name);", "own")]
    [InlineData("Get(InnerRefRole.Self)!.SetText(TextRole.Title, name);", "InnerRefRole.Self")]
    [InlineData("GetInnerRef(InnerRefRole.Self, quietly: true)?.SetText(TextRole.Title, name);", "InnerRefRole.Self")]
    [InlineData("var self = Get(InnerRefRole.Self)!; self.SetText(TextRole.Title, name);", "InnerRefRole.Self")]
    [InlineData("Get(ContainerRole.Items)!.FillWithItems(all, (view, item) => view.SetText(TextRole.Title, item));", "ContainerRole.Items")]
    [InlineData(
        "var items = GetContainer(ContainerRole.Items)!; items.FillWithItems(all, (view, item) => view.SetText(TextRole.Title, item));",
        "ContainerRole.Items")]
    [InlineData("list.AddItem(ScrollerItemRole.Odd, item, row => row.View!.SetText(TextRole.Title, row.Data));", "ScrollerItemRole.Odd")]
    [InlineData(
        "list.AddItem(ScrollerItemRole.Odd, item, Fill); list.AddItem(ScrollerItemRole.Even, item, Fill);",
        "ScrollerItemRole.Odd ScrollerItemRole.Even")]
    [InlineData("Helper(view, TextRole.Title);", "any")]
    public void The_view_on_which_code_uses_a_role_is_found(string line, string scopes)
    {
        // Fill names the role only if the line itself doesn't, so that it occurs exactly once, as
        // Single demands.
        var other = line.Contains("TextRole") ? "null" : "TextRole.Title";
        var text = $$"""class Window { void OnOpen() { {{line}} } void Fill(Row row) => row.View?.SetText({{other}}, ""); }""";
        var role = CSharpSyntaxTree.ParseText(text).GetRoot().DescendantNodes().OfType<MemberAccessExpressionSyntax>()
            .Single(access => access.ToString() == "TextRole.Title");
        Assert.Equal(scopes.Split(' '), ViewScopes.Of(role));
    }
}
