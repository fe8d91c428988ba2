namespace Kesh.Simulation.Numbers;

/// <summary>The roundings that the rules name. Which one applies decides single hit points.</summary>
internal static class Rounding
{
    public static int Floor(float value) => (int)MathF.Floor(value);

    /// <summary>To the nearest whole number, halves to the even neighbour.</summary>
    public static int Nearest(float value) => (int)MathF.Round(value, MidpointRounding.ToEven);
}
