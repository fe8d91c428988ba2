using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Simulation.Definitions;

namespace Kesh.Benchmarks.Balance;

/// <summary>Loads the real content, as it is packed beside the program.</summary>
internal static class BalanceContent
{
    /// <summary>Returns the league's bots at the level with which every player starts.</summary>
    public static List<Bot> GetUsualBots(this Leagues league) => league.FindBots(league.Storage.GameSettings.DefaultBotLevel!.Id);

    public static (Storage Storage, FightContent Fights) Load()
    {
        var folder = Path.Combine(AppContext.BaseDirectory, "content");
        var storage = new Storage();
        foreach (var file in new[] { "all", "en" }.SelectMany(part => Directory.EnumerateFiles(Path.Combine(folder, part), "*.amf")))
        {
            storage.AddFileBinary(Path.GetFileNameWithoutExtension(file), File.ReadAllBytes(file));
        }

        var animations = AnimationTable.Parse(File.ReadAllText(Path.Combine(folder, "facts", "animations.json")));
        return (storage, FightContentReader.Read(storage, animations, Console.Error.WriteLine));
    }
}
