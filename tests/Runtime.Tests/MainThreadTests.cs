/*
 * Checks how FrameLoop hands work to its main thread, here the thread of the test: a call from
 * that thread runs at once, and calls from workers run while the test steps the loop.
 */
namespace Kesh.Runtime.Tests;

public class MainThreadTests
{
    [Fact]
    public void A_worker_gets_the_main_threads_result_or_error_in_the_next_frame()
    {
        using var loop = new FrameLoop();
        var ranAtOnce = false;
        loop.Main.InvokeAsync(() => ranAtOnce = true);
        Assert.True(ranAtOnce);

        var thread = 0;
        var found = Task.Run(async () => thread = await loop.Main.Invoke(() => Environment.CurrentManagedThreadId));
        var failed = Task.Run(() => loop.Main.Invoke<int>(() => throw new InvalidOperationException()));
        // Waiting for the tasks without stepping would never end, because their calls run inside
        // Step.
        while (!found.IsCompleted || !failed.IsCompleted)
        {
            loop.Step(0.01);
        }

        Assert.Equal(Environment.CurrentManagedThreadId, thread);
        Assert.IsType<InvalidOperationException>(failed.Exception!.InnerException);
    }
}
