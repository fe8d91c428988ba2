using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Gives its node and everything below one place in the drawing order, where the node stands: whatever layers and orders
/// the pictures have, nothing from outside comes between them. It is for pictures, not for what can be touched.
/// </summary>
public sealed class SortingGroup : Component, IDrawScope
{
    public void Apply(ref DrawScope scope) => scope.BeginsGroup = true;
}
