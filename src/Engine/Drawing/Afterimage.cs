using System.Numerics;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Drawing;

/// <summary>
/// Shows for a moment what a node looked like, while the node itself already shows something else or is hidden.
/// </summary>
public sealed class Afterimage : Component, IDrawn, IUpdated
{
    /// <summary>Size that the picture has at the end, as a share of its size at the beginning.</summary>
    private const float EndScale = 0.85f;

    private readonly DrawList _picture = new();
    private readonly Vector2 _window;
    private readonly Vector2 _center;
    private readonly float _seconds;
    private float _left = 1f;

    private Afterimage(Node node, float seconds)
    {
        var stage = node.Stage!;
        stage.Draw(node, _picture);
        (_window, _seconds) = (stage.Size, seconds);
        var (min, max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        foreach (ref readonly var corner in _picture.Vertices)
        {
            (min, max) = (Vector2.Min(min, corner.Position), Vector2.Max(max, corner.Position));
        }

        _center = (min + max) / 2f;
    }

    /// <summary>
    /// Lets what the node shows now fade out behind it. Call this before you change the node. Does nothing if the node
    /// is hidden.
    /// </summary>
    public static void Leave(Node node, float seconds)
    {
        if (node is { IsActive: true, Parent: { } parent })
        {
            var picture = new Afterimage(node, seconds);
            new Node(nameof(Afterimage), parent) { SiblingIndex = node.SiblingIndex }.Add(picture);
        }
    }

    public void Update()
    {
        _left -= Stage.Loop.Clock.RealDelta / _seconds;
        Stage.MarkChanged();

        // The picture's corners are in window pixels, so it would be in the wrong place in a resized window.
        if (_left <= 0f || _window != Stage.Size)
        {
            Node.Destroy();
        }
    }

    public void Draw(DrawList list, in DrawScope scope)
    {
        var (alpha, scale) = (Math.Clamp(_left, 0f, 1f), float.Lerp(EndScale, 1f, _left));
        var corners = _picture.Vertices;
        foreach (ref readonly var item in _picture.Items)
        {
            var own = scope with { SortKey = item.SortKey };
            for (var at = item.FirstQuad * 4; at < (item.FirstQuad + item.QuadCount) * 4; at += 4)
            {
                list.AddQuad(
                    item.Page, Fade(corners[at]), Fade(corners[at + 1]), Fade(corners[at + 2]), Fade(corners[at + 3]), own, item.FillColor);
            }
        }

        Vertex Fade(in Vertex corner) => new(
            _center + ((corner.Position - _center) * scale), corner.Fill, Dim(corner.Color, alpha), corner.Uv);
    }

    /// <summary>Makes a premultiplied colour more transparent.</summary>
    private static uint Dim(uint color, float alpha)
    {
        var share = (uint)(alpha * 256f);
        return ((((color >> 8) & 0xFF00FF) * share) & 0xFF00FF00) | ((((color & 0xFF00FF) * share) >> 8) & 0xFF00FF);
    }

    protected override void OnEnable() => Stage.Typesetter.Glyphs.Cleared += Forget;

    protected override void OnDisable() => Stage.Typesetter.Glyphs.Cleared -= Forget;

    /// <summary>Ends the picture, because its letters are no longer where they were on their texture page.</summary>
    private void Forget() => _picture.Clear();
}
