using System.Diagnostics;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Advances the clock that several games share. The clock runs faster than real time, but waits for the slowest game,
/// so that none falls behind on a busy machine.
/// </summary>
public sealed class Conductor : IDisposable
{
    /// <summary>
    /// The clock waits if it is this far ahead of the slowest game, in seconds. It also never advances further than
    /// this in one step.
    /// </summary>
    private const double LongestLead = 0.05;

    private readonly SharedClock _clock;
    private readonly double _speed;
    private readonly Func<IEnumerable<int>> _findGames;
    private readonly Thread _thread;
    private volatile bool _isOver;

    /// <param name="clock">The clock to advance.</param>
    /// <param name="speed">How many times faster than real time the games run.</param>
    /// <param name="findGames">Returns the numbers that the running games have in the shared clock.</param>
    public Conductor(SharedClock clock, double speed, Func<IEnumerable<int>> findGames)
    {
        (_clock, _speed, _findGames) = (clock, speed, findGames);
        _thread = new Thread(Conduct) { IsBackground = true };
        _thread.Start();
    }

    public void Dispose()
    {
        _isOver = true;
        _thread.Join();
    }

    private void Conduct()
    {
        for (var last = Stopwatch.GetTimestamp(); !_isOver;)
        {
            Thread.Sleep(1);
            var now = Stopwatch.GetTimestamp();
            var seconds = Math.Min(LongestLead, Stopwatch.GetElapsedTime(last, now).TotalSeconds * _speed);
            last = now;
            var time = TimeSpan.FromTicks(_clock.GetTimestamp());
            if (_findGames().All(game => _clock.PlaceOf(game) is not { } place || (time - place).TotalSeconds < LongestLead))
            {
                _clock.Advance(TimeSpan.FromSeconds(seconds));
            }
        }
    }
}
