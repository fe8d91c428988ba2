using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Gives its node and everything below it a single place in the drawing order. Whatever layers and orders they use,
/// nothing from outside is drawn between them. Don't put elements that players can touch into it, because touches
/// ignore the group.
/// </summary>
public sealed class SortingGroup : Component, IDrawScope
{
    public void Apply(ref DrawScope scope) => scope.BeginsGroup = true;
}
