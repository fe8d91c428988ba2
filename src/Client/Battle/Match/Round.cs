namespace Kesh.Client.Battle.Match;

/// <summary>The running round, as the local fight has come to it.</summary>
public sealed class Round
{
    /// <summary>From 0. Only the master counts it on.</summary>
    public int Index { get; set; }

    /// <summary>Logic frames that its fight has run.</summary>
    public int Frame { get; set; }
}
