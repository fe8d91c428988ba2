using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Layout;

/// <summary>
/// Lets the previous frame dissolve behind an element whose content has changed. The element covers it at once, so that
/// old and new texts are never visible in the same place.
/// </summary>
public sealed class DissolveCover : Component, IDrawScope
{
    /// <summary><see cref="Dissolve.Count"/> after the change; null before the first.</summary>
    private int? _change;

    /// <summary>Call this in the frame in which the content changes.</summary>
    public void Begin()
    {
        Stage.Dissolve.Begin();
        _change = Stage.Dissolve.Count;
    }

    public void Apply(ref DrawScope scope) => scope.CoversPreviousFrame |= Stage.Dissolve.IsCovered(_change);
}
