using Kesh.Content;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Modes;

/// <summary>
/// Chooses the opponents and fields of an adventure run and limits the number of its battles. The caller keeps the
/// run's progress, such as the difficulty reached, and passes it in.
/// </summary>
/// <param name="random">Random generator for the choice of opponents.</param>
/// <param name="looks">Random generator for choices that affect only the looks.</param>
/// <param name="log">Receives a line if no suitable bot is left.</param>
public sealed class AdventureRun(Storage storage, FightRandom random, FightRandom looks, Action<string> log)
{
    private readonly HashSet<int> _usedBotIds = [];
    private readonly List<string> _skins = [];

    /// <summary>
    /// Chooses an opponent that the player hasn't met in this run. It has the given difficulty, or the highest in the
    /// content if that is lower. If no such bot is left, any bot is chosen.
    /// </summary>
    /// <param name="rating">The player's rating. It limits the leagues from which bots come.</param>
    /// <param name="difficultyLevel">Level that the run has reached.</param>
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

    /// <summary>
    /// Returns the path of the next field's skin, or null if there are none. Each skin is used once before any is
    /// repeated.
    /// </summary>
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

    /// <summary>Returns false if the run has ended with a defeat or with its last battle.</summary>
    public bool GoesOn(FightResultType result, int finishedMatches) =>
        result != FightResultType.Defeat && finishedMatches < storage.AdventureSettings.MaxMatches;

    /// <summary>Whether the run's difficulty level rises after this number of battles.</summary>
    public bool GetsHarder(int finishedMatches) =>
        storage.AdventureSettings.IncDifficultyAfterMatches is var matches and not 0 && finishedMatches % matches == 0;
}
