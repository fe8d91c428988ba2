namespace Kesh.Testing;

/// <summary>
/// Measures what has settled. Code that the compiler hasn't optimised yet is slower and may allocate where it won't later, and on a
/// busy machine that takes its time.
/// </summary>
public static class Steady
{
    /// <summary>The first result that is good enough, else the least of many.</summary>
    /// <param name="measure">Called again and again.</param>
    /// <param name="enough">No less than that is asked for.</param>
    /// <param name="rounds">Calls at most.</param>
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
