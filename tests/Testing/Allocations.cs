namespace Kesh.Testing;

/// <summary>Measures how much memory an action allocates on this thread.</summary>
public static class Allocations
{
    /// <summary>
    /// Returns the smallest number of bytes that the action allocates in one of several calls. The first calls may
    /// allocate more, until the compiler has optimised the code.
    /// </summary>
    public static long OfSteady(Action action) => (long)Steady.FindLeast(() => Of(action), enough: 0);

    public static long Of(Action action)
    {
        var before = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - before;
    }
}
