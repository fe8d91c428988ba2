using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler;

/// <summary>The languages of the game. Texts for players must exist in all of them.</summary>
public static class Languages
{
    /// <summary>
    /// The languages in which the game is written. The template "languages" adds those into which it is translated.
    /// </summary>
    public static readonly string[] Original = ["en", "ru"];

    /// <summary>The language with which the texts in all others are compared.</summary>
    public static string First => Original[0];

    /// <param name="template">The template "languages"; null if it isn't there.</param>
    public static string[] Of(SourceNode? template) =>
        [.. Original.Union(template?.Members.Select(static record => record.Value["language"]?.Text ?? "").Where(static code => code != "") ?? [])];
}
