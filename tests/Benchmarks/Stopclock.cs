using System.Diagnostics;

namespace Kesh.Benchmarks;

/// <summary>Short measurements that rivals take by turns, so that a noisy machine disturbs both alike.</summary>
internal static class Stopclock
{
    private const int Rounds = 25;

    /// <summary>Best time and allocated bytes of one call, for each of the actions.</summary>
    public static (double Nanoseconds, double Bytes)[] Race(int calls, params Action[] rivals) =>
        Race(() => { }, calls, rivals);

    /// <param name="prepare">Runs before each round of turns and isn't measured.</param>
    /// <param name="calls">Calls of a turn.</param>
    /// <param name="rivals">What is measured.</param>
    public static (double Nanoseconds, double Bytes)[] Race(Action prepare, int calls, params Action[] rivals)
    {
        var best = new (double Nanoseconds, double Bytes)[rivals.Length];
        Array.Fill(best, (double.MaxValue, 0));
        for (var round = 0; round < Rounds; round++)
        {
            prepare();
            for (var i = 0; i < rivals.Length; i++)
            {
                var bytes = GC.GetAllocatedBytesForCurrentThread();
                var start = Stopwatch.GetTimestamp();
                for (var call = 0; call < calls; call++)
                {
                    rivals[i]();
                }

                var time = Stopwatch.GetElapsedTime(start).TotalNanoseconds / calls;
                var allocated = (double)(GC.GetAllocatedBytesForCurrentThread() - bytes) / calls;
                best[i] = (Math.Min(best[i].Nanoseconds, time), allocated);
            }

            // The compiler optimises in the background while nobody runs.
            if (round < 10)
            {
                Task.Delay(50).Wait();
            }
        }

        return best;
    }
}
