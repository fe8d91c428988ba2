using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.View;

/// <summary>The part of a field that a film shows.</summary>
/// <param name="Column">Column in the middle. A fraction means that the middle is between two columns.</param>
/// <param name="Height">
/// Vertical position of the frame's middle, in world units above the middle of the bottom row.
/// </param>
/// <param name="Size">Width and height of the frame, in world units.</param>
public readonly record struct FilmFrame(float Column, float Height, Vector2 Size)
{
    /// <summary>Width of the frame divided by its height.</summary>
    private const float Aspect = 1.8f;

    private const float BelowFeet = 0.4f;
    private const float AboveFeet = 1.4f;

    /// <summary>Returns the part of the field around the starting places of all units.</summary>
    public static FilmFrame Around(FilmConf film, FightModeInfo grid)
    {
        var field = new FieldProjection(new FieldGeometry(grid.Rows, grid.Cols, grid.FieldScale));
        var (own, foes) = (film.Round.PlayerSummonSequence, film.Round.EnemySummonSequence);
        var bottom = field.SlotPosition((grid.Rows / 2) - int.Max(Depth(own), film.OwnRows), 0).Y - BelowFeet;
        var top = field.SlotPosition((grid.Rows / 2) - 1 + int.Max(Depth(foes), film.EnemyRows), 0).Y + AboveFeet;
        var columns = own.Concat(foes).Select(static card => card.Cell!.Value.Col).ToList();
        return new FilmFrame((columns.Min() + columns.Max()) / 2f, (bottom + top) / 2f, new Vector2(Aspect, 1f) * (top - bottom));

        static int Depth(List<PlaceCardInfo> squad) => squad.Select(static card => card.Cell!.Value.Row + 1).DefaultIfEmpty(1).Max();
    }
}
