namespace Kesh.Testing;

/// <summary>Measures what this thread takes from memory.</summary>
public static class Allocations
{
    /// <summary>Bytes that the action takes once it has settled: 0 as soon as one call takes none, else the fewest of many calls.</summary>
    public static long OfSteady(Action action) => (long)Steady.FindLeast(() => Of(action), enough: 0);

    public static long Of(Action action)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}
