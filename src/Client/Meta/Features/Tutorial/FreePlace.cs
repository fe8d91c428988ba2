using System.Numerics;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>Finds a place for a bubble where it doesn't cover the marked UI elements.</summary>
internal static class FreePlace
{
    /// <summary>Boxes may touch. This width or height, in pixels, allows for rounding errors.</summary>
    private const float Slack = 0.5f;

    /// <returns>
    /// The shortest horizontal or vertical move after which <paramref name="box"/> covers none of the marks and is
    /// still inside <paramref name="room"/>. Zero if no such move is needed or possible.
    /// </returns>
    public static Vector2 FindShift(Box box, IReadOnlyList<Box> marks, Box room)
    {
        if (!marks.Any(mark => box.Overlaps(mark, Slack)))
        {
            return Vector2.Zero;
        }

        var free = marks.SelectMany(mark => Sides(box, mark)).Where(shift =>
        {
            var moved = new Box(box.Min + shift, box.Max + shift);
            return moved.Min.X >= room.Min.X && moved.Min.Y >= room.Min.Y && moved.Max.X <= room.Max.X && moved.Max.Y <= room.Max.Y &&
                !marks.Any(mark => moved.Overlaps(mark, Slack));
        });
        return free.DefaultIfEmpty().MinBy(static shift => shift.Length());
    }

    private static IEnumerable<Vector2> Sides(Box box, Box mark) =>
    [
        new Vector2(0f, mark.Max.Y - box.Min.Y), new Vector2(0f, mark.Min.Y - box.Max.Y),
        new Vector2(mark.Max.X - box.Min.X, 0f), new Vector2(mark.Min.X - box.Max.X, 0f),
    ];
}
