namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>Phase of a battle's round.</summary>
public enum RoundPhase
{
    /// <summary>No round has begun.</summary>
    None,

    /// <summary>The players place their units.</summary>
    Preparing,
    Fighting,

    /// <summary>The round has a result, which is shown until the next round begins.</summary>
    Decided,
}
