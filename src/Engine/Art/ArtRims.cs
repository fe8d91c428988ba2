namespace Kesh.Engine.Art;

/// <summary>
/// Fighters have rims: the shape of each part once more, in white and a little larger. Drawn behind the figure in a
/// colour, they tell whose it is, whatever little of it can be seen.
/// </summary>
internal static class ArtRims
{
    private const string Group = "units/";
    private const string Mark = "~";

    /// <param name="drawing">With or without the name of a part behind it.</param>
    public static bool Has(string drawing) => drawing.StartsWith(Group, StringComparison.Ordinal);

    public static string Of(string part) => part + Mark;
}
