/*
 * Splits the rectangle into a grid along the edges of the holes, so that each piece lies wholly
 * inside or outside a hole and a test of its centre is enough. Overlapping holes don't add up,
 * because a piece is drawn only once. Changing the holes or their darkness requests no redraw by
 * itself, so TutorialWindow marks the node as changed afterwards.
 */
using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Features.Tutorial;

/// <summary>Darkens its whole rectangle except for some holes, which can close gradually.</summary>
public sealed class TutorialShadow : Graphic
{
    /// <summary>
    /// Grid lines in local coordinates, which each Draw fills anew.
    /// </summary>
    private readonly List<float> _xs = [];
    private readonly List<float> _ys = [];

    /// <summary>The holes, in window pixels.</summary>
    public List<Box> Holes { get; } = [];

    /// <summary>How dark the holes are, from 0 to 1. With 1, they are as dark as the rest.</summary>
    public float HoleDarkness { get; set; }

    protected override void Awake()
    {
        base.Awake();
        (IsTouchable, Color) = (false, new Rgba(0x2b, 0x1a, 0x30, 170));
    }

    protected override void Draw(DrawList list, in DrawScope scope, UiRect rect)
    {
        var all = rect.LocalBox;
        var inHoles = scope;
        // With a darkness of 0.5, holes get half the alpha of the rest.
        inHoles.Alpha *= HoleDarkness;
        Cut(_xs, all, 0);
        Cut(_ys, all, 1);
        for (var y = 1; y < _ys.Count; y++)
        {
            for (var x = 1; x < _xs.Count; x++)
            {
                var piece = new Box(new Vector2(_xs[x - 1], _ys[y - 1]), new Vector2(_xs[x], _ys[y]));
                if (piece.Size is { X: > 0f, Y: > 0f })
                {
                    Add(list, IsInHole(piece.Center) ? inHoles : scope, null, piece, default);
                }
            }
        }
    }

    private void Cut(List<float> edges, in Box all, int axis)
    {
        edges.Clear();
        edges.Add(all.Min[axis]);
        edges.Add(all.Max[axis]);
        foreach (var hole in Holes)
        {
            // If the rectangle spans 0 to 100, a hole from 20 to 150 gives the edges 0, 20, 100,
            // 100; Draw skips the last, empty strip.
            edges.Add(Math.Clamp(Node.ToLocal(hole.Min)[axis], all.Min[axis], all.Max[axis]));
            edges.Add(Math.Clamp(Node.ToLocal(hole.Max)[axis], all.Min[axis], all.Max[axis]));
        }

        edges.Sort();
    }

    private bool IsInHole(Vector2 point)
    {
        foreach (var hole in Holes)
        {
            if (new Box(Node.ToLocal(hole.Min), Node.ToLocal(hole.Max)).Contains(point))
            {
                return true;
            }
        }

        return false;
    }
}
