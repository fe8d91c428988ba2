namespace Kesh.Testing;

/// <summary>Measures how much memory an action allocates on this thread.</summary>
public static class Allocations
{
    /// <summary>
    /// Returns the number of bytes that the action allocates each time, after its first calls. The result is 0 if there
    /// is a single call that allocates nothing.
    /// </summary>
    public static long OfSteady(Action action) => (long)Steady.FindLeast(() => Of(action), enough: 0);

    public static long Of(Action action)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}
