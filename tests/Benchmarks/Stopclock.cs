using System.Diagnostics;

namespace Kesh.Benchmarks;

/// <summary>
/// Compares the speed of short actions. They run in turn, so that other work on the machine disturbs all of them alike.
/// </summary>
internal static class Stopclock
{
    private const int Rounds = 25;

    /// <summary>Returns the best time and the allocated bytes of one call for each of the actions.</summary>
    public static (double Nanoseconds, double Bytes)[] Race(int calls, params Action[] rivals) =>
        Race(() => { }, calls, rivals);

    /// <param name="prepare">Runs before each round and isn't measured.</param>
    /// <param name="calls">Number of calls in each turn.</param>
    /// <param name="rivals">Actions to measure.</param>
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

            // During this pause, the compiler optimises code in the background.
            if (round < 10)
            {
                Task.Delay(50).Wait();
            }
        }

        return best;
    }
}
