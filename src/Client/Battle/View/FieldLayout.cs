namespace Kesh.Client.Battle.View;

/// <summary>
/// Layout of the battlefield: the shape of the cells, the places of the castles, and the space around them that the
/// camera shows. All distances are in world units, from the middle of the nearest or farthest row.
/// </summary>
internal sealed record FieldLayout
{
    /// <summary>
    /// Layout for narrow windows. The hand of cards covers the player's castle, and the bars are above and below the
    /// castles.
    /// </summary>
    public static readonly FieldLayout Narrow = new()
    {
        CellAspect = 1.3f, CastleSize = 0.88f, FarCastle = 0.55f, NearCastle = 2.75f,
        Above = 2.25f, Below = 1.95f, PaddingTop = 0.35f, PaddingBottom = 0.72f,
    };

    /// <summary>
    /// Layout for wide windows. The hand and the bars are beside the castles, so the field fills the window from top to
    /// bottom.
    /// </summary>
    public static readonly FieldLayout Wide = new()
    {
        CellAspect = 2f, CastleSize = 0.8f, FarCastle = 0.5f, NearCastle = 2.5f, Above = 2.52f, Below = 2.72f,
    };

    /// <summary>Factor by which cells are drawn wider than they are in the fight.</summary>
    public required float CellAspect { get; init; }

    public required float CastleSize { get; init; }

    /// <summary>Distance from the farthest row up to the foot of the opponent's castle.</summary>
    public required float FarCastle { get; init; }

    /// <summary>Distance from the nearest row down to the foot of the player's castle.</summary>
    public required float NearCastle { get; init; }

    /// <summary>Space above the farthest row that has to be visible, without padding.</summary>
    public required float Above { get; init; }

    /// <summary>Space below the nearest row that has to be visible, without padding.</summary>
    public required float Below { get; init; }

    public float PaddingTop { get; init; }

    public float PaddingBottom { get; init; }

    /// <summary>Width of the cells relative to narrow windows, where it is 1.</summary>
    public float Widening => CellAspect / Narrow.CellAspect;
}
