namespace Kesh.Testing;

/// <summary>Measures what this thread takes from memory.</summary>
public static class Allocations
{
    private const int MostRounds = 40;

    /// <summary>
    /// Bytes that the action takes once it has settled: 0 as soon as one call takes none, else the fewest of many calls.
    /// Code that the compiler hasn't optimised yet may allocate where it won't later, and on a busy machine that
    /// takes its time.
    /// </summary>
    public static long OfSteady(Action action)
    {
        var fewest = long.MaxValue;
        for (var round = 0; round < MostRounds && fewest > 0; round++)
        {
            if (round > 0)
            {
                Task.Delay(25).Wait();
            }

            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            fewest = Math.Min(fewest, GC.GetAllocatedBytesForCurrentThread() - before);
        }

        return fewest;
    }
}
