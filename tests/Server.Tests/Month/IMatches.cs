using Kesh.Content.Battle;

namespace Kesh.Server.Month;

/// <summary>
/// Decides how the matches of a simulated player end. One implementation really plays them, and another one chooses the
/// results at random.
/// </summary>
internal interface IMatches
{
    /// <summary>Plays one match, or all matches of an adventure run.</summary>
    /// <param name="type"><c>duel</c>, <c>coop</c> or <c>adventure</c>.</param>
    /// <param name="opponent">The opponent that the server has found for a duel; null for other matches.</param>
    IEnumerable<Match> Play(string type, MonthPlayer player, Bot? opponent);
}

/// <param name="BotId">Id of the bot that the game reports as the opponent.</param>
/// <param name="Seconds">
/// Time that the player needs for the match, in seconds. Includes the windows before and after it.
/// </param>
internal sealed record Match(int BotId, bool IsWon, IReadOnlyList<Round> Rounds, double Seconds);

/// <param name="Losses">Number of fighters that the player's side has lost.</param>
internal readonly record struct Round(bool IsWon, int Losses);
