using Kesh.Content;
using Kesh.Server.Accounts;

namespace Kesh.Server.Commands.Fights;

/// <summary>
/// Gives a player stronger bots if they win often, and weaker ones if they lose often. Each victory and each defeat
/// moves a count, and the strength changes when the count reaches a limit.
/// </summary>
/// <remarks>
/// A count of victories in a row would let players keep weak opponents by losing one duel now and then.
/// </remarks>
internal static class BotStreak
{
    /// <summary>
    /// Key for the count. Victories add to it and defeats subtract from it. It starts again from 0 when the player's
    /// bot level changes.
    /// </summary>
    private const string Key = "botStreak";

    /// <summary>
    /// Counts a finished duel, and changes the player's bot level if the limit is reached. Only victories and defeats
    /// against bots of the player's own level count, because others say little about the player.
    /// </summary>
    public static void Count(Account account, Storage storage, int botId, FightResultType outcome)
    {
        var player = new Player(account.State, storage);
        if (outcome == FightResultType.Nobody || storage.FindMyLeague(player) is not { } league
            || league.FindBotLevel(player.BotLevel) is not { } level || !league.FindBots(player.BotLevel).Exists(bot => bot.Id == botId))
        {
            return;
        }

        // With these steps, the league's number of victories in a row reaches the limit, and so does its number of
        // defeats. A level that can't change in one direction doesn't count that way either.
        var (up, down) = (Math.Max(1, league.LoseStreak), Math.Max(1, league.WinStreak));
        var isWon = outcome == FightResultType.Victory;
        var count = Math.Clamp(
            account.Hidden.GetInt(Key) + (isWon ? up : -down), -league.LoseStreak * down, league.WinStreak * up);
        var step = isWon && league.WinStreak > 0 && count == league.WinStreak * up ? 1
            : !isWon && league.LoseStreak > 0 && count == -league.LoseStreak * down ? -1 : 0;
        account.Hidden[Key] = step == 0 ? count : 0;
        var levels = league.GetBotLevels();
        player.BotLevel = levels[int.Clamp(levels.IndexOf(level) + step, 0, levels.Count - 1)].Id;
    }
}
