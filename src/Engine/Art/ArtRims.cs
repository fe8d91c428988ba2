namespace Kesh.Engine.Art;

/// <summary>
/// Names of rims. A rim is the white shape of a unit's part, a little larger than the part. It is drawn in a colour
/// behind the unit, so that players see whose unit it is even if little of it is visible.
/// </summary>
internal static class ArtRims
{
    private const string Group = "units/";
    private const string Mark = "~";

    /// <param name="drawing">Name of a drawing or of one of its parts.</param>
    public static bool Has(string drawing) => drawing.StartsWith(Group, StringComparison.Ordinal);

    public static string Of(string part) => part + Mark;
}
