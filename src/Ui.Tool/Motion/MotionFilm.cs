using Kesh.Runtime;

namespace Kesh.Ui.Tool.Motion;

/// <summary>
/// Films scenes of the game, so that people can look at every frame. Also finds flashes, and lists elements that blink,
/// jump or change their size.
/// </summary>
internal static class MotionFilm
{
    /// <param name="scene">Name of the scene, or * for all.</param>
    /// <param name="folder">Folder for the pictures and lists.</param>
    /// <param name="language">Code of the language, such as "en".</param>
    /// <param name="width">Width of the game's window, in pixels.</param>
    /// <param name="height">Height of the game's window, in pixels.</param>
    public static int Draw(string scene, string folder, string language, int width, int height)
    {
        if (scene != "*" && !MotionScenes.All.ContainsKey(scene))
        {
            Console.Error.WriteLine($"There is no scene {scene}, only {string.Join(", ", MotionScenes.All.Keys)}");
            return 2;
        }

        Directory.CreateDirectory(folder);
        foreach (var name in scene == "*" ? MotionScenes.All.Keys : [scene])
        {
            var path = Path.Combine(folder, name);
            Array.ForEach(Directory.GetFiles(folder, $"{name}-??.png"), PatientFile.Delete);
            using var game = Play(name, path, language, width, height);
            var flashes = game.Recorder!.End(out var elements);
            File.WriteAllLines($"{path}.txt", elements);
            Console.WriteLine($"{name}: {flashes.Count} flashes, {elements.Count} elements to look at in {path}.txt");
            flashes.ForEach(flash => Console.WriteLine($"    {flash}"));
        }

        return 0;
    }

    /// <summary>
    /// Plays the scenes of <see cref="MotionScenes.Checked"/> and reports flashes. Returns 1 if there are any.
    /// </summary>
    public static int Check()
    {
        var count = 0;
        foreach (var name in MotionScenes.Checked)
        {
            using var game = Play(name, null, "en", 1600, 900);
            foreach (var flash in game.Recorder!.End(out _))
            {
                Console.WriteLine($"{name}: {flash}. To see it, use ui motion {name} FOLDER 1600x900");
                count++;
            }
        }

        return count == 0 ? 0 : 1;
    }

    private static FilmedGame Play(string name, string? path, string language, int width, int height)
    {
        var game = new FilmedGame(path, width, height, language, name.StartsWith(MotionScenes.Tutorial, StringComparison.Ordinal));
        MotionScenes.All[name](game);
        return game;
    }
}
