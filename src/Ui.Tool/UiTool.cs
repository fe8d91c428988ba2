/*
 * Picks a tool by the shape of the command line, runs it and returns the exit code. Run tries its
 * patterns from top to bottom, and for most tools that draw, ReadLook first turns the trailing
 * words into a window size and a language. Tools that share one signature are looked up in Parts,
 * the others have their own case. Single windows go through Shoot, which asks Find for files and
 * UiShot for the pictures. A command that fits no case prints the usage and returns 2.
 */
using System.Text.RegularExpressions;
using Kesh.Client.Ui.Tools;
using Kesh.Desktop;
using Kesh.Runtime;
using Kesh.Ui.Tool.Motion;

namespace Kesh.Ui.Tool;

/// <summary>Tools for people who design screens. See <see cref="Usage"/>.</summary>
internal static class UiTool
{
    /// <summary>
    /// Printed when no case in Run fits, so a new command must be added both here and there. The
    /// indentation of the closing quotes is cut from each line.
    /// </summary>
    public const string Usage = """
        ui shot NAME STATE FILE.png [LANGUAGE] [W×H]
            draws a window in a state. Write - to draw it without a state, or * to draw all states side by side. NAME is a file
            of assets/screens or a window's type. It can contain * to draw several files: ui shot 'kit/*' - kit.png
        ui battle duel|coop|adventure FILE.png [LANGUAGE] [W×H]
            plays such a battle and draws its windows in all states, with long names. It also lists units that the hud covers
        ui home FILE.png [LANGUAGE] [W×H]
            draws the home window and those that it can open. Like the other tools that play the game, it also lists texts that
            don't fit, are too small to read or cover each other, blurred pictures, and elements that are cut off
        ui shop FILE.png [LANGUAGE] [W×H]
            draws each section of the bank, all offers, and each step of a purchase
        ui people FILE.png [LANGUAGE] [W×H]
            draws profiles, the leaderboard, settings, accounts and communities, each window in all states
        ui progress FILE.png [LANGUAGE] [W×H]
            draws quests, the battle pass, leagues and mail of a new player, an experienced one and a rich one
        ui adventure FILE.png [LANGUAGE] [W×H]
            draws the windows in which players choose maps, decks, rules and cards for an adventure
        ui films CARD|* FILE.png [LANGUAGE] [W×H]
            draws four moments of the film that shows what a card can do. * draws the films of all cards
        ui motion SCENE|* FOLDER [LANGUAGE] [W×H]
            plays a scene of the game and draws each frame in which something changes, with 60 frames in a second. It also finds
            flashes, and lists elements that blink, jump or change their size at once. Without a scene, it lists all scenes
        ui motion check
            plays some short scenes and fails if the window flashes
        ui inspect SCREEN
            opens a window twice, prints how much time and memory that took, and lists the views in it and the languages
        ui checklist [NUMBER|clear]
            lists what to look at in a new window. NUMBER ticks off a point, clear removes all ticks
        ui readme FOLDER [LANGUAGE] [W×H]
            draws the pictures of the README: the home window and a fight
        ui check
            lists mistakes in the files of windows, and elements that the windows' code needs but can't find there
        ui schema FILE.xsd
            writes a schema with which editors can complete elements, attributes and roles
        LANGUAGE is en, ru … W×H is the size of the game's window, 562x1000 unless given. Add the word clicks to see where the
        pictures react to clicks: green dots do; red ones look like a button but don't; red rings do, but don't show it under the
        mouse; yellow rings scroll with the wheel
        """;

    /// <summary>
    /// Find uses this both to search for files and to cut the extension from their paths.
    /// </summary>
    private const string Ending = ".xml";

    /// <summary>
    /// Functions that take pictures. Their arguments are a file or folder, a language, and the window's width and
    /// height.
    /// </summary>
    private static readonly Dictionary<string, Action<string, string, int, int>> Parts = new()
    {
        ["home"] = HomeSheet.Draw, ["shop"] = ShopSheet.Draw, ["people"] = PeopleSheet.Draw, ["progress"] = ProgressSheet.Draw,
        ["adventure"] = AdventureSheet.Draw, ["readme"] = ReadmePictures.Draw,
    };

    /// <summary>
    /// Returns 0 on success, 1 if a tool found faults or couldn't find its window, and 2 for a
    /// wrong command line. Some cases pass on the code of the tool that they call.
    /// </summary>
    public static int Run(string[] arguments)
    {
        switch (arguments)
        {
            // Reject options, because these tools have none. Otherwise an option such as --help could become the name
            // of a picture.
            case var _ when Array.Exists(arguments, static argument => argument is ['-', _, ..]):
                // A lone - gets past this check, because the pattern needs at least one more
                // character. That is why shot can use - for no state.
                goto default;
            // If ReadLook fails, it has already printed what is wrong with the word. No later case
            // fits then, so the usage follows and the result is 2.
            case ["shot", var name, var state, var picture, .. var more] when ReadLook(more, out var size, out var language):
                return Shoot(name, state, picture, size, language);
            case ["battle", ("duel" or "coop" or "adventure") and var mode, var picture, .. var more] when ReadLook(more, out var size, out var language):
                BattleSheet.Draw(mode, picture, language, size.Width, size.Height);
                return 0;
            // The name must be checked before ReadLook. Commands such as films * a.png have this
            // shape too, and ReadLook would complain about a.png before their own case is reached.
            case [var part, var place, .. var more] when Parts.TryGetValue(part, out var draw) && ReadLook(more, out var size, out var language):
                draw(place, language, size.Width, size.Height);
                return 0;
            case ["films", var card, var picture, .. var more] when ReadLook(more, out var size, out var language):
                FilmSheet.Draw(card, picture, language, size.Width, size.Height);
                return 0;
            case ["motion"]:
                Console.WriteLine(string.Join('\n', MotionScenes.All.Keys));
                return 0;
            case ["motion", "check"]:
                return MotionFilm.Check();
            case ["motion", var scene, var folder, .. var more] when ReadLook(more, out var size, out var language):
                return MotionFilm.Draw(scene, folder, language, size.Width, size.Height);
            case ["inspect", var screen]:
                return ScreenInspector.Run(screen);
            case ["checklist"]:
                return Checklist.Run(null);
            case ["checklist", var change]:
                return Checklist.Run(change);
            case ["check"]:
                var faults = new ScreenCheck(AssetFolder.Path("screens"), RealGame.ContentFolder).Run();
                faults.ForEach(Console.WriteLine);
                Console.WriteLine(faults.Count == 0 ? "All screens are fine." : faults.Count == 1 ? "1 fault" : $"{faults.Count} faults");
                // A code other than 0 lets a script or build stop when there are faults.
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
    /// Reads an optional language and window size, and whether to mark what reacts to clicks. Returns false and prints
    /// a message if a word is none of these.
    /// </summary>
    private static bool ReadLook(string[] words, out (int Width, int Height) size, out string language)
    {
        (size, language) = ((562, 1000), "en");
        // Words may come in any order. If two are of the same kind, the last one counts, and
        // without words the defaults above stay.
        foreach (var word in words)
        {
            if (word == "clicks")
            {
                // This is a static switch, not a result of the method, so it stays on for all
                // pictures taken afterwards.
                ClickMap.IsWanted = true;
            }
            else if (File.Exists(Path.Combine(RealGame.ContentFolder, $"config_{word}.amf")))
            {
                // A word is a language if the content folder has a configuration for it: ru needs
                // config_ru.amf. New languages are therefore accepted without a change here.
                language = word;
            }
            else if (word.Split('x', '×') is [var x, var y] && int.TryParse(x, out var width) && int.TryParse(y, out var height) && width > 0 && height > 0)
            {
                // Only two positive whole numbers get here, split by the letter x or the sign ×.
                // 360x640 gives a width of 360 and a height of 640, while 0x640 or 1x2x3 end in
                // the message below.
                size = (width, height);
            }
            else
            {
                // The line break at the end leaves an empty line before the usage, which Run
                // prints next.
                Console.Error.WriteLine($"\"{word}\" is neither a language of the game, such as en, nor a size like 360x640 nor \"clicks\".\n");
                return false;
            }
        }

        return true;
    }

    private static int Shoot(string name, string state, string picture, (int Width, int Height) size, string language)
    {
        using var shot = new UiShot(size.Width, size.Height, language);
        // Files come first. Only if none matches is the name tried as a type of window, which can
        // stand for several files. FindScreen needs the templates that UiShot has loaded, so the
        // shot is made before the search.
        var files = Find(name) is { Count: > 0 } found ? found : shot.FindScreen(name);
        if (files.Count == 0)
        {
            Console.Error.WriteLine($"Nothing below {AssetFolder.Path("screens")} is called {name}");
            return 1;
        }

        shot.Save(files, state, picture);
        return 0;
    }

    /// <summary>
    /// Finds files of screens by their path or name. Upper and lower case don't matter, and * stands for any text.
    /// </summary>
    public static IReadOnlyList<string> Find(string name)
    {
        var folder = AssetFolder.Path("screens");
        var pattern = new Regex($"(^|/){Regex.Escape(name).Replace("\\*", ".*")}$", RegexOptions.IgnoreCase);
        // Paths are cut to the form that UiShot.Save expects: below the folder, without .xml and
        // with forward slashes, which the pattern needs on Windows too. The style file at the top
        // and the installers are left out, as they aren't windows to draw. Sorting keeps the order
        // of the pictures the same on every run.
        return (List<string>)[.. Directory.EnumerateFiles(folder, "*" + Ending, SearchOption.AllDirectories)
            .Select(file => Path.GetRelativePath(folder, file)[..^Ending.Length].Replace('\\', '/'))
            .Where(file => pattern.IsMatch(file) && file != "style" && !file.EndsWith("Installer", StringComparison.Ordinal))
            .Order(StringComparer.Ordinal)];
    }
}
