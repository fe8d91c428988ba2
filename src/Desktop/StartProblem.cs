using Kesh.Content.Facts;
using Kesh.Content.Store;
using Kesh.Core.App;
using Kesh.Core.Text;
using Kesh.Runtime;
using Kesh.Server.Web;
using Microsoft.Xna.Framework.Graphics;

namespace Kesh.Desktop;

/// <summary>
/// Shows a message box if the game can't start, because players who start it with the mouse don't see a terminal.
/// </summary>
internal static class StartProblem
{
    /// <summary>Folders of assets that must exist. Without them, the game refuses to start.</summary>
    private static readonly string[] NeededAssets = ["art", "facts", "films", "phrases", "screens", "sounds"];

    /// <summary>Texts to use if the files with the texts can't be read.</summary>
    private static readonly Dictionary<string, string> English = new()
    {
        ["FilesProblem_Title"] = "Can't save your game",
        ["FilesProblem_Description"] = "The game can't write to {0}, so it can't start.\nIs the disk full, or the folder locked?",
        ["StartProblem_Title"] = "Kesh can't start",
        ["StartProblem_Damaged"] = "Some of the game's files are missing or damaged.\nPlease copy the whole game folder again.",
        ["StartProblem_Graphics"] =
            "Kesh needs OpenGL, and this computer doesn't offer it.\nPlease update the graphics driver. Over a remote desktop the game may not run at all.",
        ["StartProblem_Other"] = "Something went wrong while the game was starting.",
        ["StartProblem_Log"] = "Details are in {0}",
    };

    /// <summary>
    /// Checks whether the needed asset folders exist and whether the content files are undamaged. Returns a description
    /// of the first problem, or null if there is none.
    /// </summary>
    public static string? FindDamage() =>
        Array.Find(NeededAssets, static folder => !Directory.Exists(AssetFolder.Path(folder))) is { } missing
            ? $"{AssetFolder.Path(missing)} is missing"
            : !Directory.Exists(DB.PackedFolder) ? $"{DB.PackedFolder} is missing"
            : PackedContent.FindDamage(RealGame.ContentFolder);

    /// <summary>Tells the player that the game can't write its files.</summary>
    /// <param name="folder">The folder for these files.</param>
    public static void TellNoRoom(string folder) => Sdl.ShowError(Say("FilesProblem_Title"), Say("FilesProblem_Description").F(folder));

    /// <summary>Tells the player about the damage that <see cref="FindDamage"/> has found.</summary>
    /// <param name="log">Path of the log file; null if there is none.</param>
    public static void TellDamage(string? log) => Tell("StartProblem_Damaged", log);

    /// <param name="error">The exception that ended the game before the window showed anything of it.</param>
    /// <param name="log">Path of the log file; null if there is none.</param>
    public static void Tell(object error, string? log) =>
        Tell(error is NoSuitableGraphicsDeviceException ? "StartProblem_Graphics" : FindDamage() != null ? "StartProblem_Damaged" : "StartProblem_Other", log);

    private static void Tell(string phrase, string? log) =>
        Sdl.ShowError(Say("StartProblem_Title"), log == null ? Say(phrase) : $"{Say(phrase)}\n\n{Say("StartProblem_Log").F(log)}");

    private static string Say(string phrase)
    {
        try
        {
            var content = new ContentFiles(RealGame.ContentFolder);
            var language = LanguageUtils.ToTwoLowerLetterIso(SystemLanguage.Find());
            return content.GetPhrase(content.HasLanguage(language) ? language : "en", phrase, English[phrase]);
        }
        catch (Exception error)
        {
            Log.Warning($"#app# The text {phrase} can't be read: {error.Message}");
            return English[phrase];
        }
    }
}
