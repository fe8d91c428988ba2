using Kesh.Runtime;
using R3;

namespace Kesh.Core.Time;

/// <summary>Fires once after real seconds, whatever the game's time scale. Arming it again starts anew.</summary>
public sealed class RealtimeTimer(FrameLoop loop)
{
    private readonly Subject<Unit> _subject = new();
    private double _initTime;
    private float _duration;
    private IDisposable? _running;

    /// <summary>Arms the timer. The result is the same each time and never completes.</summary>
    public Observable<Unit> OnComplete(float duration)
    {
        Stop();
        _duration = duration;
        _initTime = loop.Clock.RealTime;
        _running = loop.Every(FramePhase.Update, Check);
        return _subject;
    }

    public void Stop()
    {
        _running?.Dispose();
        _running = null;
    }

    /// <summary>Seconds left, negative once the time is over.</summary>
    public float CalcRest() => (float)(_duration - Math.Abs(loop.Clock.RealTime - _initTime));

    public override string ToString() => MathF.Max(0f, CalcRest()).ToString("F2");

    private void Check()
    {
        if (CalcRest() > 0f)
        {
            return;
        }

        // First, since the observer may arm it anew.
        Stop();
        _subject.OnNext(Unit.Default);
    }
}
