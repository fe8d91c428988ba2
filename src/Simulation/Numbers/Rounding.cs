namespace Kesh.Simulation.Numbers;

/// <summary>The roundings that the rules name. Which one applies decides single hit points.</summary>
internal static class Rounding
{
    /// <summary>A sum that stops at the ends of the range: one that ran over would turn a great heal into a blow.</summary>
    public static int Add(int a, long b) => (int)long.Clamp(a + b, int.MinValue, int.MaxValue);

    public static int Floor(float value) => (int)MathF.Floor(value);

    /// <summary>To the nearest whole number, halves to the even neighbour.</summary>
    public static int Nearest(float value) => (int)MathF.Round(value, MidpointRounding.ToEven);
}
