namespace Kesh.Content.Compiler.Rules;

/// <summary>The settings of fights, castles, bots and adventures.</summary>
internal static class BattleRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        CheckSettings(storage, report);
        CheckBots(storage, report);
        foreach (var modifier in storage.AdventureModifiers.Values)
        {
            report.That(modifier.Ranks.Select((rank, index) => rank.Rank == index).All(fits => fits), "adventureModifiers", modifier.Id,
                "The ranks of a modifier count from 0, in order");
        }
    }

    private static void CheckSettings(Storage storage, RuleReport report)
    {
        if (report.IsAuthored("gameSettings"))
        {
            var settings = storage.GameSettings;
            That(settings.TeamModeRounds.Count >= settings.MaxRoundsCount,
                "\"teamModeRounds\" needs an entry for every round up to \"maxRoundsCount\"");
        }

        if (report.IsAuthored("castleSettings"))
        {
            var levels = storage.CastleSettings.Levels;
            report.That(levels.Zip(levels.Skip(1)).All(pair => pair.First.Level < pair.Second.Level), "castleSettings", 0,
                "The levels of castles must rise");
        }

        void That(bool holds, string otherwise) => report.That(holds, "gameSettings", 0, otherwise);
    }

    private static void CheckBots(Storage storage, RuleReport report)
    {
        foreach (var bot in storage.Bots.Values)
        {
            report.That(bot.Decks.Count > 0 && bot.Decks.All(deck => deck.Cards.Count > 0), "bots", bot.Id,
                "A bot needs a deck with cards");
            report.That(bot.Possibilities.Sum(possibility => possibility.Weight) >= 0.999f, "bots", bot.Id,
                "The weights of \"possibilities\" must sum up to 1");
        }

        if (!report.IsAuthored("adventureSettings") || !report.IsAuthored("bots"))
        {
            return;
        }

        foreach (var difficulty in storage.AdventureDifficultys.Values)
        {
            var bots = storage.Bots.Values.Count(bot => bot.TypeAsAdventure?.Difficulty == difficulty);
            report.That(bots >= BotsNeeded(storage), "adventureDifficulty", difficulty.Id,
                $"This difficulty has {bots} bots; a run may need {BotsNeeded(storage)}, else any bot is taken");
        }
    }

    /// <summary>A run doesn't meet the same bot twice while it stays on one difficulty.</summary>
    private static int BotsNeeded(Storage storage)
    {
        var settings = storage.AdventureSettings;
        return settings.IncDifficultyAfterMatches > 0
            ? Math.Min(settings.IncDifficultyAfterMatches, settings.MaxMatches)
            : settings.MaxMatches;
    }
}
