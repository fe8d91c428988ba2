using Kesh.Runtime;
using R3;

namespace Kesh.Core.Time;

/// <summary>
/// A timer that fires once after a number of real seconds, whatever the game's time scale. Starting it again resets it.
/// </summary>
public sealed class RealtimeTimer(FrameLoop loop)
{
    private readonly Subject<Unit> _subject = new();
    private double _initTime;
    private float _duration;
    private IDisposable? _running;

    /// <summary>
    /// Starts the timer, with the duration in seconds. The result is always the same observable, which never completes.
    /// </summary>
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

    /// <summary>Returns the remaining seconds; negative if the time is over.</summary>
    public float CalcRest() => (float)(_duration - Math.Abs(loop.Clock.RealTime - _initTime));

    public override string ToString() => MathF.Max(0f, CalcRest()).ToString("F2");

    private void Check()
    {
        if (CalcRest() > 0f)
        {
            return;
        }

        // Stop before notifying the observer, because the observer can start the timer again.
        Stop();
        _subject.OnNext(Unit.Default);
    }
}
