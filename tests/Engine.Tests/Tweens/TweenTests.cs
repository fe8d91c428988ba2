/*
 * Checks tweens and sequences by advancing a FrameLoop and reading the values their setters write.
 * Tweens are not handed the loop: they are found through TweenRunner.Current and move when the
 * loop steps. Step cuts long times into frames, _x serves as a common animated value, and Note
 * collects the completion callbacks in _calls so that their order can be compared.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Tweens;

public sealed class TweenTests : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly List<string> _calls = [];
    /// <summary>
    /// xUnit creates a new instance for each test, so this starts at 0 there; a test that loops has
    /// to reset it itself.
    /// </summary>
    private float _x;

    public void Dispose() => _loop.Dispose();

    [Fact]
    public void Tweens_lead_values_of_every_type_exactly_to_their_goal()
    {
        var (count, place, color) = (1, Vector2.One, Rgba.Black);
        Tween.To(() => _x, v => _x = v, 10f, 1f).SetEase(Ease.Linear);
        Tween.To(() => count, v => count = v, 5, 1f).SetEase(Ease.Linear);
        Tween.To(() => place, v => place = v, new Vector2(3, 5), 1f).SetEase(Ease.Linear);
        Tween.To(() => color, v => color = v, Rgba.White, 1f).SetEase(Ease.Linear);

        // Halfway, the count is 1 + (5 - 1) / 2 = 3, and the grey of 127.5 is rounded to 128.
        Step(0.5);
        Assert.Equal((5f, 3, new Vector2(2, 3), new Rgba(128, 128, 128)), (_x, count, place, color));
        // The time is now 1.2 s, past the end. The values must stop exactly at the goal, and
        // finished tweens must leave the runner.
        Step(0.7);
        Assert.Equal((10f, 5, new Vector2(3, 5), Rgba.White), (_x, count, place, color));
        Assert.Equal(0, TweenRunner.Current.Count);
    }

    [Fact]
    public void Every_ease_begins_at_0_and_ends_at_1()
    {
        foreach (var ease in Enum.GetValues<Ease>())
        {
            Assert.Equal(0f, ease.At(0f), 5);
            Assert.Equal(1f, ease.At(1f), 5);
        }

        // OutQuad gives 1 - 0.5² = 0.75, OutQuart 1 - 0.5⁴ = 0.9375 and InOutCubic 4 × 0.25³ =
        // 0.0625.
        Assert.Equal(0.75f, Ease.OutQuad.At(0.5f), 5);
        Assert.Equal(0.9375f, Ease.OutQuart.At(0.5f), 5);
        Assert.Equal(0.0625f, Ease.InOutCubic.At(0.25f), 5);
    }

    [Fact]
    public void A_sequence_runs_everything_in_order_however_long_the_frames_are()
    {
        // A step of 5.0 outlasts the whole sequence, but Step passes it on as frames of 0.25 s,
        // each of which can still span several parts.
        foreach (var frame in new[] { 0.01, 0.1, 0.33, 5.0 })
        {
            _x = 0;
            _calls.Clear();
            var y = 0f;
            var sequence = Tween.Sequence()
                .AppendCallback(() => Note("start"))
                .Append(Tween.To(() => _x, v => _x = v, 1f, 0.3f).OnComplete(() => Note("one")))
                .AppendInterval(0.1f)
                .AppendCallback(() => Note("pause"))
                .AppendInterval(0.1f)
                .Append(Tween.To(() => _x, v => _x = v, 3f, 0.5f).OnComplete(() => Note("three")))
                .Join(Tween.To(() => y, v => y = v, 7f, 0.1f).OnComplete(() => Note("joined")))
                .AppendCallback(() => Note("end"));
            sequence.OnComplete(() => Note("complete"));
            // 0.3 + 0.1 + 0.1 + 0.5 = 1. The joined tween runs beside the last one and adds no
            // length.
            Assert.Equal(1f, sequence.FullLength, 5);

            for (var i = 0; i < 2 / frame; i++)
            {
                Step(frame);
            }

            Assert.Equal((3f, 7f), (_x, y));
            // The sorted list proves that each callback came exactly once. The next two checks fix
            // the order of all but "three" and "joined", which may come in either order.
            Assert.Equal(["complete", "end", "joined", "one", "pause", "start", "three"], _calls.Order());
            Assert.Equal(["start", "one", "pause"], _calls.Take(3));
            Assert.Equal(["end", "complete"], _calls.TakeLast(2));
            Assert.True(sequence.Finished.IsCompleted);
        }
    }

    [Fact]
    public void A_tween_can_go_there_and_back_several_times()
    {
        Tween.To(() => _x, v => _x = v, 10f, 1f).SetEase(Ease.Linear).SetRoundTrips(2).OnComplete(() => Note("end"));
        // One way takes 1 s, so the two round trips take 4 s. The checks fall at 0.75, 1.25, 1.75,
        // 2.25 and 3.25 s; at 1.25 s the value is on its way back at 7.5.
        foreach (var (seconds, value) in new[] { (0.75, 7.5f), (0.5, 7.5f), (0.5, 2.5f), (0.5, 2.5f), (1, 7.5f) })
        {
            Step(seconds);
            Assert.Equal(value, _x, 4);
            Assert.Empty(_calls);
        }

        Step(2);
        Assert.Equal(0f, _x);
        Assert.Equal(["end"], _calls);
    }

    [Fact]
    public void Killing_a_tween_leaves_its_value_or_completes_it()
    {
        var (left, completed) = (new object(), new object());
        var y = 0f;
        Tween.To(() => _x, v => _x = v, 1f, 1f).SetEase(Ease.Linear).SetTarget(left).OnComplete(() => Note("left"));
        var tween = Tween.To(() => y, v => y = v, 1f, 1f).SetTarget(completed).OnComplete(() => Note("completed"));
        var finished = tween.Finished;
        Step(0.25);
        // Without completion the value stays at 0.25 and no callback comes. The step after it
        // would otherwise lead it to 0.5.
        TweenRunner.Current.Kill(left);
        TweenRunner.Current.Kill(completed, complete: true);
        Step(0.25);

        Assert.Equal((0.25f, 1f), (_x, y));
        Assert.Equal(["completed"], _calls);
        Assert.True(finished.IsCompleted);
    }

    [Fact]
    public void Tweens_pause_with_the_game_time_and_end_with_their_target()
    {
        var y = 0f;
        var node = new Node("gone");
        Tween.To(() => _x, v => _x = v, 1f, 1f);
        Tween.To(() => y, v => y = v, 1f, 1f).UseRealTime();
        Tween.To(() => node.LocalRotation, v => node.LocalRotation = v, 90f, 1f).SetTarget(node);
        // With a time scale of 0 the first tween stands still and remains as the one still
        // counted. The second runs on real time and ends, and the third goes with its destroyed
        // node.
        _loop.Clock.TimeScale = 0;
        node.DestroyNow();
        Step(2);

        Assert.Equal((0f, 1f, 0f), (_x, y, node.LocalRotation));
        Assert.Equal(1, TweenRunner.Current.Count);
    }

    [Fact]
    public void Running_tweens_allocate_nothing()
    {
        // The tweens last 200 s and the sequences 100 s, so that none is likely to end while
        // memory is measured.
        for (var i = 0; i < 50; i++)
        {
            Tween.To(() => _x, v => _x = v, 1f, 1f).SetRoundTrips(100);
            Tween.Sequence().Append(Tween.To(() => _x, v => _x = v, 1f, 100f)).Join(Tween.To(() => _x, v => _x = v, 2f, 90f));
        }

        // A first frame before the measurement keeps the work of starting the tweens out of it.
        Step(0.016);
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            for (var i = 0; i < 100; i++)
            {
                Step(0.016);
            }
        }));
    }

    private void Note(string call) => _calls.Add(call);

    /// <summary>
    /// For example, 0.7 becomes frames of 0.25, 0.25 and 0.2. A time of exactly 0.25 stays a single
    /// frame.
    /// </summary>
    private void Step(double seconds)
    {
        // The game limits how much time passes in a single frame, so a longer step needs several frames.
        for (; seconds > 0.25; seconds -= 0.25)
        {
            _loop.Step(0.25);
        }

        _loop.Step(seconds);
    }
}
