namespace Kesh.Desktop.Ui.Motion;

/// <summary>
/// Films scenes of the game, so that people can look at every frame. Also finds flashes, and lists elements that blink,
/// jump or change their size.
/// </summary>
internal static class MotionFilm
{
    /// <param name="scene">Name of the scene, or * for all.</param>
    /// <param name="folder">Folder for the pictures and lists.</param>
    /// <param name="language">"en" or "ru".</param>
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
        foreach (var (name, play) in MotionScenes.All.Where(pair => scene == "*" || pair.Key == scene))
        {
            var path = Path.Combine(folder, name);
            Array.ForEach(Directory.GetFiles(folder, $"{name}-??.png"), File.Delete);
            using var game = new FilmedGame(path, width, height, language, hasTutorial: name.StartsWith(MotionScenes.Tutorial, StringComparison.Ordinal));
            play(game);
            var flashes = game.Recorder!.End(out var elements);
            File.WriteAllLines($"{path}.txt", elements);
            Console.WriteLine($"{name}: {flashes.Count} flashes, {elements.Count} elements to look at in {path}.txt");
            flashes.ForEach(flash => Console.WriteLine($"    {flash}"));
        }

        return 0;
    }
}
