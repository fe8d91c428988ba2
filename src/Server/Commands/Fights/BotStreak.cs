using Kesh.Content;
using Kesh.Server.Accounts;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Gives a player stronger bots after some victories in a row, and weaker ones after some defeats in a row.
/// </summary>
internal static class BotStreak
{
    /// <summary>
    /// Key for the number of victories in a row; negative for defeats. Reset to 0 when it reaches the league's limit.
    /// </summary>
    private const string Key = "botStreak";

    /// <summary>
    /// Counts a finished duel, and changes the player's bot level after enough victories or defeats in a row. Only
    /// victories and defeats against bots of the player's own level count, because others say little about the player.
    /// </summary>
    public static void Count(Account account, Storage storage, int botId, FightResultType outcome)
    {
        var player = new Player(account.State, storage);
        if (outcome == FightResultType.Nobody || storage.FindMyLeague(player) is not { } league
            || league.FindBotLevel(player.BotLevel) is not { } level || !league.FindBots(player.BotLevel).Exists(bot => bot.Id == botId))
        {
            return;
        }

        var streak = account.Hidden.GetInt(Key);
        streak = outcome == FightResultType.Victory ? Math.Max(0, streak) + 1 : Math.Min(0, streak) - 1;
        var step = league.WinStreak > 0 && streak >= league.WinStreak ? 1 : league.LoseStreak > 0 && -streak >= league.LoseStreak ? -1 : 0;
        account.Hidden[Key] = step == 0 ? streak : 0;
        var levels = league.GetBotLevels();
        player.BotLevel = levels[int.Clamp(levels.IndexOf(level) + step, 0, levels.Count - 1)].Id;
    }
}
