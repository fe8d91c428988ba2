/*
 * Loads the game's content and facts from disk and has ScriptedDuels play each scripted duel phase
 * 100 times, with a different seed each time.
 */
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;

namespace Kesh.Client.Tests.Battle;

public sealed class ScriptedDuelTests
{
    private const int Duels = 100;

    [Fact]
    public void New_players_win_their_first_duel_wherever_they_place_their_cards()
    {
        var storage = new Storage();
        storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        var facts = DB.Load(DB.PackedFolder);
        var content = FightContentReader.Read(
            storage, AnimationTable.Parse(File.ReadAllText(AssetFolder.Path("facts", "animations.json"))), static _ => { });
        var duels = new ScriptedDuels(storage, content, facts);
        // Assert.All passes for an empty list, so missing phases have to be caught here.
        Assert.NotEmpty(duels.Phases);
        // At most one of the 100 duels may be lost.
        Assert.All(duels.Phases, phase => Assert.InRange(duels.CountWon(phase, Duels), Duels * 99 / 100, Duels));
    }
}
