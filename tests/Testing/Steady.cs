namespace Kesh.Testing;

/// <summary>
/// Measures code after it has settled. Code that the compiler hasn't optimised yet is slower and may allocate, and on a
/// busy machine it takes longer until it is optimised.
/// </summary>
public static class Steady
{
    /// <summary>Returns the first result that is good enough, otherwise the smallest of many.</summary>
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
