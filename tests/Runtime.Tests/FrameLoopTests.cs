/*
 * Drives FrameLoop by hand, without a window or real time. A test creates a loop, which belongs to
 * the creating thread, starts some waits and calls Step with the seconds that a frame should last.
 * Continuations run inside Step on the thread that calls it, so the tests can check right
 * afterwards which waits have ended, in what order and on which thread.
 */
namespace Kesh.Runtime.Tests;

public class FrameLoopTests
{
    [Fact]
    public void A_frame_runs_its_phases_in_order_and_waits_between_them()
    {
        using var loop = new FrameLoop();
        var seen = new List<string>();
        // Registered in reverse, so the expected order can come only from the phases.
        loop.Every(FramePhase.Draw, () => seen.Add("draw"));
        loop.Every(FramePhase.LateUpdate, () => seen.Add("late"));
        loop.Every(FramePhase.Update, () => seen.Add("update"));
        // Runs at once up to its first await, which is why "start" is seen before the step.
        _ = Waiter();
        loop.Step(0.1);
        Assert.Equal(["start", "update", "next frame", "late", "draw", "end"], seen);

        async Task Waiter()
        {
            seen.Add("start");
            await loop.Waits.NextFrame();
            seen.Add("next frame");
            await loop.Waits.EndOfFrame();
            seen.Add("end");
        }
    }

    [Fact]
    public void Another_thread_can_take_over_the_loop_and_give_it_back()
    {
        using var loop = new FrameLoop();
        var seen = new List<int>();
        var other = new Thread(() =>
        {
            loop.Enter();
            _ = Waiter();
            loop.Step(0);
            loop.Leave();
            Assert.Throws<InvalidOperationException>(() => FrameLoop.Current);
        });
        // The loop has one owner at a time: this thread must leave before the other enters, and
        // Join keeps it from entering again too early.
        loop.Leave();
        other.Start();
        other.Join();
        loop.Enter();
        loop.Step(0);
        // The first two notes come from the other thread: one at the start, one in its step.
        // Task.Yield then queues the rest for a later step, which this thread runs.
        Assert.Equal([other.ManagedThreadId, other.ManagedThreadId, Environment.CurrentManagedThreadId], seen);
        Assert.Same(loop, FrameLoop.Current);

        async Task Waiter()
        {
            Note();
            await loop.Waits.NextFrame();
            Note();
            await Task.Yield();
            Note();
        }

        void Note()
        {
            Assert.True(loop.Main.IsCurrent);
            seen.Add(Environment.CurrentManagedThreadId);
        }
    }

    [Fact]
    public void Time_stands_still_in_unseen_frames_except_for_measurements()
    {
        using var loop = new FrameLoop();
        var real = loop.Waits.RealSeconds(0.15);
        loop.StepUnseen(0.2);
        Assert.False(real.IsCompleted);
        // The unseen frame adds its 0.2 seconds to MeasuredTime alone. RealTime stays 0, so the
        // wait for 0.15 real seconds can't end until the normal step.
        Assert.Equal((0f, 0f, 0d, 0.2), (loop.Clock.Delta, loop.Clock.RealDelta, loop.Clock.RealTime, loop.Clock.MeasuredTime));
        loop.Step(0.2);
        Assert.True(real.IsCompleted);
        Assert.Equal(0.4, loop.Clock.MeasuredTime);
    }

    [Fact]
    public void Scaled_waits_pause_while_the_time_scale_is_0_and_real_ones_continue()
    {
        using var loop = new FrameLoop();
        loop.Clock.TimeScale = 0;
        var scaled = loop.Waits.Seconds(0.15);
        var real = loop.Waits.RealSeconds(0.15);
        // Real time is 0.1 after this step, short of 0.15, and 0.2 after the next. The scaled wait
        // gains nothing until TimeScale is 1, then needs two steps of its own.
        loop.Step(0.1);
        Assert.False(real.IsCompleted);
        loop.Step(0.1);
        Assert.True(real.IsCompleted);
        Assert.False(scaled.IsCompleted);
        loop.Clock.TimeScale = 1;
        loop.Step(0.1);
        loop.Step(0.1);
        Assert.True(scaled.IsCompleted);
    }

    [Fact]
    public void A_cancelled_wait_never_continues()
    {
        using var loop = new FrameLoop();
        using var scene = new CancellationTokenSource();
        var wait = loop.Waits.NextFrame(scene.Token);
        scene.Cancel();
        loop.Step(0.1);
        Assert.True(wait.IsCanceled);
    }

    [Fact]
    public void Disposing_the_loop_cancels_all_remaining_waits()
    {
        var loop = new FrameLoop();
        var ended = End();
        // Its condition is already true, but End began waiting earlier, so it disposes the loop
        // during the step before this wait gets its turn. Waits requested after that are cancelled
        // as well.
        var later = loop.Waits.Until(static () => true);
        var never = loop.Waits.Frames(9);
        loop.Step(0.1);
        Assert.True(ended.IsCompletedSuccessfully);
        Assert.True(later.IsCanceled && never.IsCanceled && loop.Waits.NextFrame().IsCanceled);

        async Task End()
        {
            await loop.Waits.NextFrame();
            loop.Dispose();
        }
    }

    [Fact]
    public async Task Code_that_awaits_a_worker_continues_on_the_main_thread()
    {
        var main = 0;
        var after = 0;
        // LongRunning gives the loop a thread outside the pool. The worker in Task.Run can't have
        // the same id, so equal ids prove that the code came back.
        await Task.Factory.StartNew(() =>
        {
            using var loop = new FrameLoop();
            main = Environment.CurrentManagedThreadId;
            var work = Work();
            while (!work.IsCompleted)
            {
                // The continuation of Work runs inside a step; without this loop it would never
                // finish.
                loop.Step(0.01);
            }
        }, TestContext.Current.CancellationToken, TaskCreationOptions.LongRunning, TaskScheduler.Default);
        Assert.Equal(main, after);

        async Task Work()
        {
            await Task.Run(() => { });
            after = Environment.CurrentManagedThreadId;
        }
    }
}
