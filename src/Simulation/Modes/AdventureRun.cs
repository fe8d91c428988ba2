using Kesh.Content;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Modes;

/// <summary>
/// A run of matches: whom the player meets next, on which field, and when it is over. What must outlive the game, such as
/// his lives and the difficulty reached, belongs to the player and is handed in.
/// </summary>
/// <param name="storage">Bots and settings.</param>
/// <param name="random">The battle's own generator, which all machines share.</param>
/// <param name="looks">Another one, for what only meets the eye.</param>
/// <param name="log">Told when the content has no bot that fits.</param>
public sealed class AdventureRun(Storage storage, FightRandom random, FightRandom looks, Action<string> log)
{
    private readonly HashSet<int> _usedBotIds = [];
    private readonly List<string> _skins = [];

    /// <summary>An opponent of the difficulty reached, or of the highest there is, who hasn't been met yet.</summary>
    /// <param name="rating">The player's.</param>
    /// <param name="difficultyLevel">What the run has come to.</param>
    public Bot GenerateBot(int rating, int difficultyLevel)
    {
        var league = storage.FindLeagueByRating(rating)?.Rating ?? int.MaxValue;
        var level = int.Min(difficultyLevel, storage.AdventureDifficultys.Values.Select(entry => entry.Level).DefaultIfEmpty().Max());
        List<Bot> candidates =
        [
            .. from bot in storage.Bots.Values
               where bot.Type is Bot.AdventureBot type
                   && type.Difficulty?.Level == level
                   && type.League?.Rating <= league
                   && !_usedBotIds.Contains(bot.Id)
               select bot,
        ];
        if (candidates.Count == 0)
        {
            log("No Adventure bots.");
            candidates = [.. storage.Bots.Values];
        }

        var chosen = random.Pick(candidates);
        _usedBotIds.Add(chosen.Id);
        return chosen;
    }

    /// <summary>The next field's look: each comes once before any comes again. None when there are none.</summary>
    public string? GetSkinPath()
    {
        if (_skins.Count == 0)
        {
            _skins.AddRange(storage.AdventureSettings.BattlegroundSkins);
            looks.Shuffle(_skins);
        }

        if (_skins.Count == 0)
        {
            return null;
        }

        var skin = _skins[0];
        _skins.RemoveAt(0);
        return skin;
    }

    /// <summary>Whether another match follows. Only a defeat ends a run early.</summary>
    public bool GoesOn(FightResultType result, int finishedMatches) =>
        result != FightResultType.Defeat && finishedMatches < storage.AdventureSettings.MaxMatches;

    /// <summary>Whether the matches after this one are a level harder.</summary>
    public bool GetsHarder(int finishedMatches) =>
        storage.AdventureSettings.IncDifficultyAfterMatches is var matches and not 0 && finishedMatches % matches == 0;
}
