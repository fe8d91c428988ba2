using Kesh.Client.Battle.Match.Players;
using Kesh.Content;

namespace Kesh.Client.App.Unwatched;

/// <summary>The result of a duel that was played without a window.</summary>
/// <param name="Bot">Name of the opponent.</param>
/// <param name="Result">Result for the player.</param>
/// <param name="Rounds">Winner of each round. The player is Blue.</param>
public sealed record DuelReport(string Bot, FightResultType Result, IReadOnlyList<WinnerType> Rounds)
{
    /// <summary>
    /// Name of the bot whose cards the player took for this duel; null if they kept the cards that they had.
    /// </summary>
    public string? Player { get; init; }

    /// <summary>The player's rating after the duel.</summary>
    public int Rating { get; init; }

    /// <summary>
    /// Duration in game time, in seconds. It includes loading the battle and returning to the home screen.
    /// </summary>
    public float Seconds { get; init; }

    /// <summary>Real time that the computer needed for the duel, in milliseconds.</summary>
    public int Milliseconds { get; init; }
}
