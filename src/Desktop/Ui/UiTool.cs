/*
 * Runs the command line for work on screens. Run picks a command by the shape of the arguments and
 * returns the exit code, ReadLook reads the optional size and language for the commands that draw,
 * and Shoot gets its files from Find before it draws them.
 */
using System.Text.RegularExpressions;
using Kesh.Client.Ui.Tools;
using Kesh.Runtime;

namespace Kesh.Desktop.Ui;

/// <summary>What those who draw screens need: see <see cref="Usage"/>.</summary>
internal static class UiTool
{
    public const string Usage = """
        ui shot NAME STATE FILE.png [LANGUAGE] [W×H]
            draws a screen in a state; - for as it is, * for all its states side by side. NAME is a file below
            assets/screens or a screen's type; with * in it all that fit come onto one sheet: ui shot 'kit/*' - kit.png
        ui battle duel|coop|adventure FILE.png [LANGUAGE] [W×H]
            plays such a battle and draws all its screens in all their states, with long names, onto one sheet
        ui check
            names what is wrong with the files of screens, and what the code of windows misses in them
        ui schema FILE.xsd
            writes the schema by which editors complete elements, attributes and roles
        """;

    public static string ContentFolder => Path.Combine(AppContext.BaseDirectory, "content");

    /// <summary>
    /// Find searches for files by this ending and also cuts it off, so the names it returns have
    /// none.
    /// </summary>
    private const string Ending = ".xml";

    /// <summary>
    /// Returns 0 for success, 1 if the check found faults or no screen has the name, and 2 for a
    /// wrong call or a battle that wasn't drawn.
    /// </summary>
    public static int Run(string[] arguments)
    {
        switch (arguments)
        {
            // Matches only with all three values: "shot" with a name alone falls through to the
            // usage text.
            case ["shot", var name, var state, var picture, .. var more]:
                return Shoot(name, state, picture, more);
            case ["battle", var mode, var picture, .. var more]:
                var (size, language) = ReadLook(more);
                return BattleSheet.Draw(mode, picture, language, size.Width, size.Height) ? 0 : 2;
            case ["check"]:
                var faults = new ScreenCheck(AssetFolder.Path("screens"), ContentFolder).Run();
                faults.ForEach(Console.WriteLine);
                Console.WriteLine(faults.Count == 0 ? "All screens are fine." : $"{faults.Count} faults");
                return faults.Count == 0 ? 0 : 1;
            case ["schema", var file]:
                File.WriteAllText(file, SchemaWriter.Write());
                return 0;
            default:
                Console.Error.WriteLine(Usage);
                return 2;
        }
    }

    /// <summary>
    /// Recognizes the words by their form, so their order doesn't matter: "ru 800x600" and "800x600
    /// ru" give the same.
    /// </summary>
    private static ((int Width, int Height) Size, string Language) ReadLook(string[] words)
    {
        // A size is the first word that an x or × splits into exactly two parts, otherwise 562 by
        // 1000 is used. Parts that aren't whole numbers make int.Parse throw. A language is the
        // first word of two characters, or "en".
        var size = words.Select(static word => word.Split('x', '×')).FirstOrDefault(static parts => parts.Length == 2) ?? ["562", "1000"];
        return ((int.Parse(size[0]), int.Parse(size[1])), Array.Find(words, static word => word.Length == 2) ?? "en");
    }

    private static int Shoot(string name, string state, string picture, string[] more)
    {
        var (size, language) = ReadLook(more);
        using var shot = new UiShot(size.Width, size.Height, language);
        // Files come first. The name is tried as a screen's type only if no file matches.
        var files = Find(name) is { Count: > 0 } found ? found : shot.FindScreen(name);
        if (files.Count == 0)
        {
            Console.Error.WriteLine($"Nothing below {AssetFolder.Path("screens")} is called {name}");
            return 1;
        }

        shot.Save(files, state, picture);
        return 0;
    }

    /// <summary>By path, or by the file's name alone, in any case of letters.</summary>
    public static IReadOnlyList<string> Find(string name)
    {
        var folder = AssetFolder.Path("screens");
        var pattern = new Regex($"(^|/){Regex.Escape(name).Replace("\\*", ".*")}$", RegexOptions.IgnoreCase);
        // Paths get forward slashes before they are matched, so that patterns work alike on all
        // systems. The style file at the top and names that end in "Installer" are left out even
        // if they match, and the ordinal order keeps the result the same everywhere.
        return (List<string>)[.. Directory.EnumerateFiles(folder, "*" + Ending, SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(folder, file)[..^Ending.Length].Replace('\\', '/'))
            .Where(file => pattern.IsMatch(file) && file != "style" && !file.EndsWith("Installer", StringComparison.Ordinal))
            .Order(StringComparer.Ordinal)];
    }
}
