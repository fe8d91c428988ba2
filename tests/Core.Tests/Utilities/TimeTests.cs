/*
 * Tests server time, calendar helpers, timers and waits without real waiting. Two separate sources
 * drive them: ServerTime reads the stepped clock, while timers and waits advance when the frame
 * loop is stepped. Each test gets fresh instances of both, and Dispose ends the loop.
 */
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Testing;
using R3;

namespace Kesh.Core.Utilities;

public sealed class TimeTests : IDisposable
{
    /// <summary>
    /// Waits are given no loop and yet end with this one's steps, so it has to exist before they
    /// begin.
    /// </summary>
    private readonly FrameLoop _loop = new();
    private readonly SteppedClock _clock = new() { Now = new(2030, 5, 17, 10, 0, 0, TimeSpan.Zero) };

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void The_servers_clock_runs_on_and_ignores_impossible_times()
    {
        var server = new ServerTime(_clock);
        // Until a timestamp is set, the server's time equals the local clock.
        Assert.Equal(_clock.Now.UtcDateTime, server.UtcNow);
        server.SetServerTimestamp(DateTimeUtils.CreateFromUnixTime(1000));
        // The timestamp keeps running with the local clock: 1000 + 2.5 is cut to 1002 whole
        // seconds.
        _clock.Now += TimeSpan.FromSeconds(2.5);
        Assert.Equal(1002, server.UtcNow.GetUnixTimeStampUtc());

        // This timestamp is far too large, as if it were in milliseconds, and must be ignored.
        server.SetServerTimestamp(1.7e12);
        Assert.Equal(1002, server.UtcNow.GetUnixTimeStampUtc());
    }

    [Fact]
    public void Days_begin_and_end_by_the_calendar()
    {
        var server = new ServerTime(_clock);
        var now = server.UtcNow;
        Assert.True(now.Date.IsToday(server));
        // Midnight belongs to today and is refused; the minute before it is accepted.
        Assert.False(now.Date.IsYesterdayOrLater(server));
        Assert.True(now.Date.AddMinutes(-1).IsYesterdayOrLater(server));
        // The clock stands still, so this moment equals now and is neither past nor future.
        Assert.False(now.InPast(server) || now.InFuture(server));
        Assert.Equal(new DateTime(2030, 5, 17, 23, 59, 59, 999), now.EndOfDay());
        // The last day of the calendar has no following midnight to count back from, so this must
        // not overflow. Times too large are held at the year 9999, and NaN gives the epoch.
        Assert.Equal(DateTime.MaxValue.Date, DateTime.MaxValue.EndOfDay().Date);
        Assert.Equal(9999, DateTimeUtils.CreateFromUnixTime(1e300).Year);
        Assert.Equal(DateTime.UnixEpoch, DateTimeUtils.CreateFromUnixTime(double.NaN));
    }

    [Fact]
    public void Dates_in_the_log_need_no_culture_data()
    {
        var date = new DateTime(2030, 5, 7, 8, 9, 10, DateTimeKind.Local);
        Assert.Equal("07 мая 2030 08:09:10", date.ToLongCyrString());
        Assert.Equal("07.05.30-08:09:10", date.ToShortCyrString());
    }

    [Fact]
    public void A_countdown_completes_once()
    {
        var rest = 0.5f;
        // The query runs inside the assertion, each call taking 0.2 off rest: about 0.3, 0.1, then
        // below zero, which completes it once.
        var states = Enumerable.Range(0, 4).Select(_ => rest.ProcessTimer(0.2f));
        Assert.Equal([TimerState.Active, TimerState.Active, TimerState.Complete, TimerState.Finished], states);
        rest = 0.5f;
        _loop.Step(0.25);
        // Asking also counts down, by the loop's last step: 0.5 - 0.25.
        Assert.True(rest.IsTimerActive());
        Assert.Equal(0.25f, rest);
    }

    [Fact]
    public void A_timer_can_be_restarted_while_it_fires()
    {
        var timer = new RealtimeTimer(_loop);
        var fired = 0;
        // The subscription outlives the restart in its own handler: the second firing arrives here
        // too, although the inner result is dropped.
        using var subscription = timer.OnComplete(1f).Subscribe(_ =>
        {
            fired++;
            timer.OnComplete(1f);
        });
        // A stopped time scale must not hold this timer. It fires at 1.1 and, restarted there,
        // again 1.1 seconds later.
        _loop.Clock.TimeScale = 0;
        _loop.Step(0.9);
        Assert.Equal(0, fired);
        _loop.Step(0.2);
        Assert.Equal(1, fired);
        _loop.Step(0.9);
        Assert.Equal(1, fired);
        _loop.Step(0.2);
        Assert.Equal(2, fired);
        // The second firing has started the timer once more, so without this a third would follow.
        timer.Stop();
        _loop.Step(5);
        Assert.Equal(2, fired);
        Assert.Equal("0.00", timer.ToString());
    }

    [Fact]
    public void Waits_end_in_the_right_frame()
    {
        var roundFrame = 0;
        Assert.True(Waits.WaitFrames(-3).IsCompleted);
        Assert.True(Waits.WaitSeconds(0).IsCompleted);
        Assert.True(Waits.WaitRoundFrame(0, () => roundFrame).IsCompleted);
        // This wait follows the number from the callback, not the loop's frames, so it is still
        // pending after two steps.
        var round = Waits.WaitRoundFrame(3, () => roundFrame);
        var frames = Waits.WaitFrames(2);
        _loop.Step(0.1);
        Assert.False(frames.IsCompleted);
        _loop.Step(0.1);
        Assert.True(frames.IsCompleted);
        Assert.False(round.IsCompleted);
        roundFrame = 3;
        _loop.Step(0.1);
        Assert.True(round.IsCompleted);
    }

    /// <summary>
    /// From one day on, days and hours are shown, below that hours and minutes. Seconds are
    /// dropped, not rounded.
    /// </summary>
    [Theory]
    [InlineData("23:05", "23h 05m")]
    [InlineData("1.02:59", "01d 02h")]
    [InlineData("30.00:00", "30d 00h")]
    [InlineData("00:00:45", "00h 00m")]
    public void Countdowns_show_two_units(string span, string text) =>
        Assert.Equal(text, TimeSpan.Parse(span).GetFormattedString(new Phrases()));

    private sealed class Phrases : IPhrases
    {
        /// <summary>
        /// The placeholders carry no format, so the leading zeros must come from the caller.
        /// </summary>
        public string GetPhrase(string code) => code == "BattlePass_tmp_10" ? "{0}d {1}h" : "{0}h {1}m";
    }
}
