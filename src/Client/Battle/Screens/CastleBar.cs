using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>
/// Shows a castle's hit points. A lighter bar behind the main one follows later, so that the player sees the latest
/// damage.
/// </summary>
public sealed class CastleBar
{
    private const float UnderEdge = 0.01f;

    private readonly Slider _bar;
    private readonly RectMask? _trail;
    private readonly float _delay;
    private readonly ReactiveProperty<int> _hp;
    private readonly ReactiveProperty<int> _full;
    private readonly FrameClock _clock;
    private double _follows;

    /// <summary>
    /// How the lighter bar was last cropped: the share that is visible, and the bar's full width. Both are 0 until the
    /// bar has been cropped.
    /// </summary>
    private (float Share, float Width) _cut;

    /// <param name="trail">The lighter bar; null if there is none.</param>
    /// <param name="delay">Time after which the lighter bar follows the main one, in seconds.</param>
    /// <param name="hp">Current hit points.</param>
    /// <param name="full">Hit points at the start of the round.</param>
    public CastleBar(Slider bar, RectMask? trail, float delay, ReactiveProperty<int> hp, ReactiveProperty<int> full, FrameClock clock)
    {
        (_bar, _trail, _delay, _hp, _full, _clock) = (bar, trail, delay, hp, full, clock);
        (_bar.Min, _bar.Max) = (0f, 1f);
    }

    /// <summary>
    /// Updates the main bar, and lets the lighter bar follow after its delay, or at once if the castle has fallen. Call
    /// it when the current or the full hit points have changed.
    /// </summary>
    public void Refresh()
    {
        _bar.Value = _full.Value <= 0 ? 0f : Math.Clamp((float)_hp.Value / _full.Value, 0f, 1f);
        if (_bar.Value == 0f)
        {
            // The bar disappears at the end of the round, so players would never see it empty.
            _follows = 0;
            Cut(0f);
        }
        else if (_follows == 0)
        {
            _follows = _clock.Time + _delay;
        }
    }

    /// <summary>Call this once per frame.</summary>
    public void Update()
    {
        if (_follows != 0 && _clock.Time >= _follows)
        {
            _follows = 0;
            Cut(Math.Max(0f, _bar.Value - UnderEdge));
        }
        else if (_trail != null && _cut.Width != 0f && !_trail.Node.Rect!.Size.X.Equals(_cut.Width))
        {
            // The bar's width has changed with the window's shape, so crop the bar again.
            Cut(_cut.Share);
        }
    }

    private void Cut(float share)
    {
        if (_trail != null)
        {
            _cut = (share, _trail.Node.Rect!.Size.X);
            _trail.SetMaskSize(_cut.Width, share);
        }
    }
}
