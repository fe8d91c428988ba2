using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.States;

/// <summary>
/// Remembers how states have changed the rectangle of a UI element. Applies the changes again when the game's window
/// becomes wide or high, because some of them have another value in wide windows.
/// </summary>
internal sealed class ShapedRect : Component
{
    private readonly Dictionary<RectImpactType, RectDescription> _changes = [];
    private bool _isWide;

    /// <summary>Applies a change and remembers it. The change replaces an earlier one of the same property.</summary>
    public void Keep(RectImpactType impact, RectDescription change)
    {
        _changes[impact] = change;
        Apply(change);
    }

    public void Arrange(bool isWide)
    {
        _isWide = isWide;
        foreach (var change in _changes.Values)
        {
            Apply(change);
        }
    }

    private void Apply(RectDescription change) => (_isWide ? change.Wide ?? change : change).Change(Node.Rect!);
}
