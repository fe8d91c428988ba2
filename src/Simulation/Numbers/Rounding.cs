namespace Kesh.Simulation.Numbers;

/// <summary>
/// The kinds of rounding that the rules use. Choosing another one would change the results of fights.
/// </summary>
internal static class Rounding
{
    /// <summary>
    /// Adds two numbers and limits the sum to the range of an int. An overflow could turn a large heal into damage.
    /// </summary>
    public static int Add(int a, long b) => (int)long.Clamp(a + b, int.MinValue, int.MaxValue);

    public static int Floor(float value) => (int)MathF.Floor(value);

    /// <summary>Rounds to the nearest whole number, and halves to the even neighbour.</summary>
    public static int Nearest(float value) => (int)MathF.Round(value, MidpointRounding.ToEven);
}
