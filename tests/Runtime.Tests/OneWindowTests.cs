/*
 * Checks how several starts of the game agree on one window. The starts are OneWindow objects that
 * share a folder and a stepped clock. A start polls MustWait; once that is false, IsElsewhere
 * tells whether another game has answered or the start has to open its own window. The game that
 * has the window answers with TakeCall, which returns true if somebody has called. With
 * `isStarting` set, it reports a frame but leaves the callers waiting.
 */
using System.Collections.Concurrent;
using Kesh.Testing;

namespace Kesh.Runtime.Tests;

public sealed class OneWindowTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh-").FullName;
    private readonly SteppedClock _clock = new() { Now = DateTimeOffset.UtcNow };

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void All_later_starts_call_the_first_game_and_end()
    {
        using var first = Start();
        using var second = Start();
        using var third = Start();
        Assert.Equal([false, true, true], [first.MustWait(), second.MustWait(), third.MustWait()]);
        Assert.True(second.MustWait());
        // One answer serves both waiting starts, and the repeated MustWait makes no further call,
        // so nothing is left for the next TakeCall.
        Assert.True(first.TakeCall(isStarting: false));
        Assert.False(first.TakeCall(isStarting: false));
        Assert.Equal([false, false], [second.MustWait(), third.MustWait()]);
        Assert.True(second.IsElsewhere && third.IsElsewhere);
    }

    /// <param name="age">For how long the first game has been starting, in seconds.</param>
    /// <param name="silence">Time since its latest frame, in seconds.</param>
    /// <param name="patience">How long the second one waits for it, in seconds.</param>
    [Theory]
    [InlineData(0, 0, 15)]
    [InlineData(0, 10, 5)]
    [InlineData(0, 60, 2)]
    [InlineData(60, 5, 10)]
    [InlineData(0, -3600, 15)] // The clock was set back.
    public void A_game_whose_first_window_hangs_opens_a_window_of_its_own(int age, int silence, int patience)
    {
        // The expected patience is 15 seconds less the silence, kept between 2 and 15. Ten seconds
        // of silence leave 5, sixty would give -45 and leave 2, and -3600 would give 3615 and
        // leaves 15. The age doesn't matter: after 60 seconds of starting and 5 of silence, 10
        // remain.
        using var log = new CapturedLog();
        using var first = Start();
        Assert.False(first.MustWait());
        _clock.Now += TimeSpan.FromSeconds(age);
        // This is the first game's latest frame, from which the silence is measured.
        Assert.False(first.TakeCall(isStarting: true));
        _clock.Now += TimeSpan.FromSeconds(silence);
        using var second = Start();
        Assert.True(second.MustWait());
        _clock.Now += TimeSpan.FromSeconds(patience - 0.1);
        Assert.True(second.MustWait());
        _clock.Now += TimeSpan.FromSeconds(0.2);
        Assert.False(second.MustWait());
        Assert.False(second.IsElsewhere);
        Assert.False(first.TakeCall(isStarting: false));

        // The second game takes over the first one's part, also after the first one has ended. Others wait for it while
        // it is starting.
        Assert.False(second.TakeCall(isStarting: true));
        using var another = Start();
        Assert.True(another.MustWait());
        // This is still within the 15 seconds after the second game's latest frame, so the wait
        // goes on.
        _clock.Now += TimeSpan.FromSeconds(14);
        Assert.True(another.MustWait());
        Assert.True(second.TakeCall(isStarting: false));
        Assert.False(another.MustWait());
        Assert.True(another.IsElsewhere);
        first.Dispose();
        Assert.False(second.TakeCall(isStarting: false));
        using var third = Start();
        Assert.True(third.MustWait());
        Assert.True(second.TakeCall(isStarting: false));
        Assert.False(third.MustWait());
        Assert.True(third.IsElsewhere);
    }

    /// <summary>A player who sees nothing for seconds clicks again and again.</summary>
    [Fact]
    public void Only_one_of_several_games_that_lose_patience_at_the_same_moment_opens_a_window()
    {
        using var log = new CapturedLog();
        using var first = Start();
        Assert.False(first.MustWait());
        for (var round = 0; round < 50; round++)
        {
            var others = Enumerable.Range(0, 4).Select(_ => Start()).ToList();
            Assert.All(others, static other => Assert.True(other.MustWait()));
            _clock.Now += TimeSpan.FromMinutes(1);
            // The barrier releases the four threads together, so that they compete for the first
            // game's part. They are threads of their own, because pool threads may start late.
            using var moment = new Barrier(others.Count);
            var opened = new ConcurrentBag<OneWindow>();
            var threads = others.ConvertAll(other => new Thread(() =>
            {
                moment.SignalAndWait();
                if (!other.MustWait() && !other.IsElsewhere)
                {
                    opened.Add(other);
                }
            }));
            threads.ForEach(static thread => thread.Start());
            threads.ForEach(static thread => thread.Join());
            var second = Assert.Single(opened);
            // The winner's answer lets the other three end. Until then they may still be waiting
            // for it.
            second.TakeCall(isStarting: false);
            Assert.All(others.Where(other => other != second), static other => Assert.True(!other.MustWait() && other.IsElsewhere));
            second.Dispose();
        }
    }

    [Fact]
    public void A_game_that_is_started_while_the_first_one_closes_opens_a_window()
    {
        using var first = Start();
        using var second = Start();
        Assert.Equal([false, true], [first.MustWait(), second.MustWait()]);
        // Closing gives up the part without an answer, so the waiting start must take it over at
        // once, with the clock unchanged.
        first.Dispose();
        Assert.False(second.MustWait());
        Assert.False(second.IsElsewhere);
        Assert.False(second.TakeCall(isStarting: false));
    }

    [Fact]
    public void Each_display_and_each_server_has_a_window_of_its_own()
    {
        using var first = Start();
        using var other = Start("1-http://192.168.1.5:7070");
        Assert.Equal([false, false], [first.MustWait(), other.MustWait()]);
        Assert.False(other.IsElsewhere);
    }

    /// <summary>
    /// All starts use the same folder, so only the place keeps games apart that may have a window
    /// each.
    /// </summary>
    private OneWindow Start(string place = "0") => new(_folder, place, _clock);
}
