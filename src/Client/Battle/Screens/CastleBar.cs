using Kesh.Client.Foundation.Scene;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Screens;

/// <summary>What is left of a castle; a lighter bar behind it follows later and shows what was lost.</summary>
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

    /// <summary>Filled share of the lighter bar, and its whole width when it was cut; 0 until then.</summary>
    private (float Share, float Width) _cut;

    /// <param name="bar">The bar itself.</param>
    /// <param name="trail">The lighter one, if there is one.</param>
    /// <param name="delay">Seconds by which it comes later.</param>
    /// <param name="hp">Left.</param>
    /// <param name="full">At the round's start.</param>
    /// <param name="clock">The game's.</param>
    public CastleBar(Slider bar, RectMask? trail, float delay, ReactiveProperty<int> hp, ReactiveProperty<int> full, FrameClock clock)
    {
        (_bar, _trail, _delay, _hp, _full, _clock) = (bar, trail, delay, hp, full, clock);
        (_bar.Min, _bar.Max) = (0f, 1f);
    }

    /// <summary>A new round may change both values, one after the other.</summary>
    public void Refresh()
    {
        _bar.Value = _full.Value <= 0 ? 0f : Math.Clamp((float)_hp.Value / _full.Value, 0f, 1f);
        if (_follows == 0)
        {
            _follows = _clock.Time + _delay;
        }
    }

    /// <summary>Once a frame.</summary>
    public void Update()
    {
        if (_follows != 0 && _clock.Time >= _follows)
        {
            _follows = 0;
            Cut(Math.Max(0f, _bar.Value - UnderEdge));
        }
        else if (_trail != null && _cut.Width != 0f && !_trail.Node.Rect!.Size.X.Equals(_cut.Width))
        {
            // The bar is shorter in wide windows.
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
