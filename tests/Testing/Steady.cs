namespace Kesh.Testing;

/// <summary>
/// Repeats measurements until a result is good enough. At first, code may be slow and allocate memory, because the
/// compiler hasn't optimised it yet.
/// </summary>
public static class Steady
{
    /// <summary>Returns the first result that is good enough. If none is, returns the smallest of all.</summary>
    /// <param name="measure">Measures once. It is called repeatedly.</param>
    /// <param name="enough">Result at which the measuring stops.</param>
    /// <param name="rounds">Maximum number of calls.</param>
    public static double FindLeast(Func<double> measure, double enough, int rounds = 40)
    {
        var least = double.MaxValue;
        for (var round = 0; round < rounds && least > enough; round++)
        {
            if (round > 0)
            {
                Task.Delay(25).Wait();
            }

            least = Math.Min(least, measure());
        }

        return least;
    }
}
