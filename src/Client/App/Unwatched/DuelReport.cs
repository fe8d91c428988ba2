using Kesh.Client.Battle.Match.Players;
using Kesh.Content;

namespace Kesh.Client.App.Unwatched;

/// <summary>How a duel went for the player.</summary>
/// <param name="Bot">Whom he fought.</param>
/// <param name="Result">His own.</param>
/// <param name="Rounds">Who won each; he is Blue.</param>
public sealed record DuelReport(string Bot, FightResultType Result, IReadOnlyList<WinnerType> Rounds)
{
    /// <summary>Who played for him, if not he with his own cards.</summary>
    public string? Player { get; init; }

    /// <summary>After it was booked.</summary>
    public int Rating { get; init; }

    /// <summary>Of play, from the wish to fight to home.</summary>
    public float Seconds { get; init; }

    /// <summary>That the computer needed for them.</summary>
    public int Milliseconds { get; init; }
}
