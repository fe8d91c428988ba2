using Kesh.Engine.Clips;

namespace Kesh.Client.Ui.States;

/// <summary>A named clip of a view. The nodes that it changes are found when the clip is first used.</summary>
public sealed class ViewClip(string name, Func<BoundClip> bind)
{
    private BoundClip? _bound;
    private bool _isWide;

    public string Name => name;

    public BoundClip Bound
    {
        get
        {
            if (_bound == null)
            {
                _bound = bind();
                _bound.IsWide = _isWide;
            }

            return _bound;
        }
    }

    /// <summary>
    /// Selects the values for wide or for other windows. A clip that is playing continues from the same moment.
    /// </summary>
    public void Arrange(bool isWide)
    {
        _isWide = isWide;
        _bound?.IsWide = isWide;
    }
}
