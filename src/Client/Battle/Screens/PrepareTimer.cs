using System.Numerics;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tweens;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Screens;

/// <summary>Shows the remaining time for placing cards. In the last seconds, it pulsates and ticks.</summary>
public sealed class PrepareTimer(ReferenceView view, float alertSeconds)
{
    private const int Endless = 1000;
    private const float PulseScale = 1.5f;
    private const float PulseSeconds = 0.5f;

    private readonly TextReference _text = view.GetText(TextRole.TimerPrepare)!;
    private int _shown = -1;
    private bool _isAlerted;
    private Tween? _pulse;

    public SoundActionChainConfig? Tick { get; init; }

    /// <summary>Sound for the moment when the timer reaches 0.</summary>
    public SoundActionChainConfig? LastTick { get; init; }

    /// <summary>Allows the next alert. Call it when a preparation or a turn begins.</summary>
    public void AllowAlert() => _isAlerted = false;

    public void Show(float seconds)
    {
        var rounded = (int)MathF.Round(seconds);
        if (rounded == _shown)
        {
            return;
        }

        if (rounded < 0)
        {
            Log.Info($"{rounded}");
        }

        // Play the last sound only after a countdown from 1 to 0, not if the timer starts at 0.
        if (_isAlerted && (rounded > 0 ? Tick : _shown == 1 ? LastTick : null) is { } tick)
        {
            Streams.Raise(SoundEvent.ExecuteChain, tick, (object)view);
        }

        _shown = rounded;
        if (rounded < Endless)
        {
            _text.SetText(rounded);
        }
        else
        {
            _text.SetText("∞");
        }
    }

    public void CountDown(float seconds)
    {
        if (!_isAlerted && seconds <= alertSeconds)
        {
            _isAlerted = true;
            Alert(seconds);
        }

        Show(seconds);
    }

    public void StopPulse()
    {
        _pulse?.Kill();
        _pulse = null;
        _text.Text.Node.LocalScale = Vector2.One;
        _ = view.SetState(StateRole.Reset);
    }

    private void Alert(float seconds)
    {
        StopPulse();
        _ = view.SetState(StateRole.HurryUp);
        if (seconds > 0f)
        {
            var node = _text.Text.Node;
            node.LocalScale = new Vector2(PulseScale);
            _pulse = Tween.To(() => node.LocalScale, value => node.LocalScale = value, new Vector2(PulseScale * PulseScale), PulseSeconds)
                .SetRoundTrips((int)MathF.Ceiling(seconds)).SetTarget(node).OnComplete(StopPulse);
        }
    }
}
