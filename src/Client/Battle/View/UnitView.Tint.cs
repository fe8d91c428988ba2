using Kesh.Engine.Drawing;

namespace Kesh.Client.Battle.View;

/// <content>The colour of units that are cold, sticky or hot.</content>
public sealed partial class UnitView
{
    private readonly List<(object Owner, Rgba Color)> _tints = new(4);

    /// <summary>
    /// Multiplies the colours of the figure by a light tone until its owner removes it. If there are several tones, the
    /// latest is shown.
    /// </summary>
    /// <remarks>Each fill colour would need a draw call of its own.</remarks>
    public void AddTint(object owner, Rgba color)
    {
        _tints.Add((owner, color));
        ShowTint();
    }

    public void RemoveTint(object owner)
    {
        for (var i = _tints.Count - 1; i >= 0; i--)
        {
            if (_tints[i].Owner == owner)
            {
                _tints.RemoveAt(i);
            }
        }

        ShowTint();
    }

    private void ClearTints()
    {
        _tints.Clear();
        ShowTint();
    }

    private void ShowTint() => Front.Color = Back.Color = _tints.Count > 0 ? _tints[^1].Color : Rgba.White;
}
