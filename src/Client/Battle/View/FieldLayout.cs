using System.Numerics;
using Kesh.Client.Ui.Layout;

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
        Above = 2.25f, Below = 1.95f, PaddingTop = 0.35f, PaddingBottom = 0.72f, FarFocus = 0.8f, NearFocus = 0.8f, CrowdSize = 0.74f,
    };

    /// <summary>
    /// Layout for wide windows. The hand and the bars are beside the field and the castles, so the field fills the
    /// window from top to bottom.
    /// </summary>
    private static readonly FieldLayout Wide = new()
    {
        IsWide = true, CellAspect = 2f, CastleSize = 0.68f, FarCastle = 0.3f, NearCastle = 2.1f,
        Above = 1.95f, Below = 2.12f, FarFocus = 3.2f, NearFocus = -1.2f, FigureSize = 1.15f, CrowdSize = 0.85f, CrowdSpread = 1.3f,
    };

    /// <summary>
    /// Half the width of the cloth that lies under the cells, measured at its wider end, for narrow windows.
    /// </summary>
    private const float ClothHalfWidth = 3.6f;

    /// <summary>Half the width of the cloth at its far end, which is narrower, in world units.</summary>
    private const float FarClothHalfWidth = 2.92f;

    /// <summary>Distance between the nearest and the farthest row. All modes have eight rows.</summary>
    private const float Depth = 7f;

    /// <summary>Space between the edge of a wide window and the field, as a share of the window's height.</summary>
    private const float LeastRoomBeside = 0.2485f;

    /// <summary>Distance from the farthest row up to the foot of the wall beside the opponent's castle.</summary>
    public const float FarWall = 0.6f;

    /// <summary>Distance from the nearest row down to the foot of the wall beside the player's castle.</summary>
    public const float NearWall = 1.08f;

    public bool IsWide { get; private init; }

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

    /// <summary>
    /// Distance from the foot of the opponent's castle up to the point that the camera moves closer to when the castle
    /// falls.
    /// </summary>
    public required float FarFocus { get; init; }

    /// <summary>
    /// Distance from the foot of the player's castle up to the point that the camera moves closer to when the castle
    /// falls.
    /// </summary>
    public required float NearFocus { get; init; }

    /// <summary>Size of units relative to narrow windows.</summary>
    public float FigureSize { get; init; } = 1f;

    /// <summary>Size of units while there are many, relative to <see cref="FigureSize"/>.</summary>
    public required float CrowdSize { get; init; }

    /// <summary>Factor by which crowds spread further to the sides than in narrow windows.</summary>
    public float CrowdSpread { get; init; } = 1f;

    /// <summary>Width of the cells relative to narrow windows, where it is 1.</summary>
    public float Widening => CellAspect / Narrow.CellAspect;

    /// <summary>Half the width of the cloth that lies under the cells, measured at its wider end.</summary>
    public float HalfWidth => ClothHalfWidth * Widening;

    /// <summary>Half the width of the cloth at its far end.</summary>
    public float FarHalfWidth => FarClothHalfWidth * Widening;

    /// <param name="window">Size of the window, in pixels.</param>
    public static FieldLayout For(Vector2 window)
    {
        if (!WindowShape.IsWide(window))
        {
            return Narrow;
        }

        // In squarer windows, narrower cells leave the same room beside the field.
        var unit = window.Y / (Wide.Above + Depth + Wide.Below);
        var half = ((window.X / 2f) - (LeastRoomBeside * window.Y)) / unit;
        var aspect = half / ClothHalfWidth * Narrow.CellAspect;
        if (aspect >= Wide.CellAspect)
        {
            return Wide;
        }

        aspect = MathF.Max(aspect, Narrow.CellAspect);
        var share = (aspect - Narrow.CellAspect) / (Wide.CellAspect - Narrow.CellAspect);
        return Wide with
        {
            CellAspect = aspect,
            FigureSize = float.Lerp(1f, Wide.FigureSize, share),
            CrowdSpread = float.Lerp(1f, Wide.CrowdSpread, share),
        };
    }

    /// <summary>
    /// Returns the width of the free space between the field and the left or right edge of a wide window, in pixels.
    /// </summary>
    /// <param name="isFar">Whether to measure at the field's far end, where there is more space.</param>
    public static float GetRoomBeside(Vector2 window, bool isFar = false)
    {
        var layout = For(window);
        var half = isFar ? layout.FarHalfWidth : layout.HalfWidth;
        return (window.X / 2f) - (half * window.Y / (layout.Above + Depth + layout.Below));
    }
}
