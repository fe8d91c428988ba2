using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Style;

/// <summary>
/// Fills its rectangle with a pattern of small pictures. They are arranged in columns, which begin at the bottom left.
/// </summary>
public sealed class UIPattern : Graphic
{
    private IReadOnlyList<Sprite> _pictures = [];
    private Vector2 _cellSize = new(100f);
    private Vector2 _offset;
    private float _lineOffset;
    private float _cellOffset;

    public UIPattern() => IsTouchable = false;

    public IReadOnlyList<Sprite> Pictures
    {
        get => _pictures;
        set => SetShown(ref _pictures, value);
    }

    public Vector2 CellSize
    {
        get => _cellSize;
        set => SetShown(ref _cellSize, value);
    }

    public Vector2 Offset
    {
        get => _offset;
        set => SetShown(ref _offset, value);
    }

    /// <summary>Distance by which each cell is further right than the one below it, in units.</summary>
    public float LineOffset
    {
        get => _lineOffset;
        set => SetShown(ref _lineOffset, value);
    }

    /// <summary>Distance by which each column begins higher than the previous one, in units.</summary>
    public float CellOffset
    {
        get => _cellOffset;
        set => SetShown(ref _cellOffset, value);
    }

    protected override void Draw(DrawList list, in DrawScope scope, UiRect rect)
    {
        var pitch = _cellSize + _offset;
        if (pitch.X <= 0f || pitch.Y <= 0f || _pictures.Count == 0)
        {
            return;
        }

        var (box, shiftY) = (rect.LocalBox, 0f);
        var column = 0;
        for (var x = -pitch.X; x < box.Size.X; x += pitch.X, column++)
        {
            var (row, shiftX) = (0, 0f);
            for (var y = shiftY - pitch.Y; y < box.Size.Y; y += pitch.Y, row++)
            {
                var corner = box.Min + new Vector2(x + shiftX, y);
                DrawCell(list, scope, _pictures[(column + row) % _pictures.Count], corner, box);
                shiftX = Wrap(shiftX + _lineOffset, pitch.X);
            }

            shiftY = Wrap(shiftY + _cellOffset, pitch.Y);
        }
    }

    private static float Wrap(float value, float length) => value - (MathF.Floor(value / length) * length);

    /// <summary>Draws a picture. Parts outside the rectangle are cut off.</summary>
    private void DrawCell(DrawList list, in DrawScope scope, Sprite picture, Vector2 corner, in Box shown)
    {
        var scale = _cellSize / Vector2.Max(picture.Size, new Vector2(1e-3f));
        var place = new Box(corner + (picture.PieceMin * scale), corner + (picture.PieceMax * scale));
        var cut = place.Cut(shown);
        if (cut.Size.X <= 0f || cut.Size.Y <= 0f)
        {
            return;
        }

        var perUnit = (picture.UvMax - picture.UvMin) / place.Size;
        Add(list, scope, picture.Page, cut, new Box(
            picture.UvMin + ((cut.Min - place.Min) * perUnit), picture.UvMax + ((cut.Max - place.Max) * perUnit)));
    }
}
