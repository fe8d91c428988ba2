namespace Kesh.Testing;

/// <summary>Measures how much memory this thread allocates.</summary>
public static class Allocations
{
    /// <summary>
    /// Number of bytes that the action allocates once it has settled: 0 as soon as one call allocates nothing,
    /// otherwise the smallest result of many calls.
    /// </summary>
    public static long OfSteady(Action action) => (long)Steady.FindLeast(() => Of(action), enough: 0);

    public static long Of(Action action)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}
