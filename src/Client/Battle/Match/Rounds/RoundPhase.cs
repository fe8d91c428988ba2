namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>How far a battle's round is.</summary>
public enum RoundPhase
{
    /// <summary>No round has begun.</summary>
    None,

    /// <summary>The players place their units.</summary>
    Preparing,
    Fighting,

    /// <summary>It has a result, which is shown until the next one begins.</summary>
    Decided,
}
