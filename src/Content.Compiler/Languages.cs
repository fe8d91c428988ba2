using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler;

/// <summary>The languages of the game. Texts for players must exist in all that are ready.</summary>
public static class Languages
{
    /// <summary>
    /// The languages in which the game is written. The template "languages" adds those into which it is translated.
    /// </summary>
    public static readonly string[] Original = ["en", "ru"];

    /// <summary>The language with which the texts in all others are compared. It is always ready.</summary>
    public static string First => Original[0];

    /// <summary>Returns the languages in which texts may be written, ready or not.</summary>
    /// <param name="template">The template "languages"; null if it isn't there.</param>
    public static string[] FindAll(SourceNode? template) => [.. Original.Union(CodesIn(template?.Members ?? []))];

    /// <summary>Returns the languages that players can choose.</summary>
    /// <param name="template">The template "languages"; null if it isn't there.</param>
    public static string[] FindReady(SourceNode? template) =>
        template == null ? Original : [First, .. CodesIn(template.Members.Where(static record => record.Value["isReady"]?.Flag == true)).Except([First])];

    private static IEnumerable<string> CodesIn(IEnumerable<SourceMember> records) =>
        records.Select(static record => record.Value["language"]?.Text ?? "").Where(static code => code != "");
}
