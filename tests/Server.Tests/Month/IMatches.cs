using Kesh.Content.Battle;

namespace Kesh.Server.Month;

/// <summary>Decides how fights end: played out, or by win rates.</summary>
internal interface IMatches
{
    /// <summary>One fight, or all of a run through the adventure.</summary>
    /// <param name="type">"duel", "coop" or "adventure".</param>
    /// <param name="player">Who fights.</param>
    /// <param name="opponent">Whom the server has found for a duel.</param>
    IEnumerable<Match> Play(string type, MonthPlayer player, Bot? opponent);
}

/// <param name="BotId">Who the opponent was.</param>
/// <param name="IsWon">Whether the player won.</param>
/// <param name="WonRounds">Of the match.</param>
/// <param name="Rounds">That it took.</param>
/// <param name="Seconds">From the search to the way home.</param>
internal sealed record Match(int BotId, bool IsWon, int WonRounds, int Rounds, double Seconds);
