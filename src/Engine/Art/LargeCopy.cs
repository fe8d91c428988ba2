namespace Kesh.Engine.Art;

/// <summary>
/// The second copy of a drawing that is shown both small and large. The renderer would skip most of its pixels where it is
/// small, and lines would look ragged. Large copies have sheets of their own, so that what battles show stays on one page.
/// </summary>
internal static class LargeCopy
{
    private const string Mark = "~large";

    public static string Of(string drawing) => drawing + Mark;

    public static bool Is(string picture) => picture.EndsWith(Mark, StringComparison.Ordinal);
}
