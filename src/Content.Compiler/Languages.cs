namespace Kesh.Content.Compiler;

public static class Languages
{
    /// <summary>The languages of the game. Texts for players must exist in all of them.</summary>
    public static readonly string[] All = ["en", "ru"];
}
