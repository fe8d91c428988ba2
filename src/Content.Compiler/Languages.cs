namespace Kesh.Content.Compiler;

public static class Languages
{
    /// <summary>Every text is there in each of them.</summary>
    public static readonly string[] All = ["en", "ru"];
}
