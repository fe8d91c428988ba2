namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Phase of a battle's round.</summary>
public enum RoundPhase
{
    /// <summary>No round has begun.</summary>
    None,

    /// <summary>The players place their units.</summary>
    Preparing,
    Fighting,

    /// <summary>The round has a result, and the next one hasn't begun.</summary>
    Decided,
}
