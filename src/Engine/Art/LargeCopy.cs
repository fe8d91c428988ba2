namespace Kesh.Engine.Art;

/// <summary>
/// Names of large copies. A drawing that is shown both small and large has two copies, because a large one would look
/// ragged when it is shown small. Large copies have sheets of their own, so that they don't take up space on the page
/// that battles use.
/// </summary>
internal static class LargeCopy
{
    private const string Mark = "~large";

    public static string Of(string drawing) => drawing + Mark;

    public static bool Is(string picture) => picture.EndsWith(Mark, StringComparison.Ordinal);
}
