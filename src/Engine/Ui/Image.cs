using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Engine.Ui;

public enum ImageMode : byte
{
    /// <summary>Stretches the picture to the rectangle. Its borders keep their size if they fit.</summary>
    Plain,

    /// <summary>Repeats the picture at its own size, starting at the bottom left.</summary>
    Tiled,

    /// <summary>
    /// Covers the whole rectangle without distorting the picture. What doesn't fit is cut off, mostly on the side that
    /// is farther from the pivot.
    /// </summary>
    Cover,
}

/// <summary>Shows a picture, or plain colour without one.</summary>
public sealed class Image : Graphic, ILayoutSource
{
    /// <summary>Maximum number of tiles. A picture that would need more is stretched instead.</summary>
    private const int MaxTiles = 4096;

    /// <summary>
    /// Maximum number of window pixels per pixel of the picture. Above this, <see cref="CopyFor"/> uses the larger copy
    /// if there is one.
    /// </summary>
    private const float MaxStretch = 1.2f;

    private Sprite? _sprite;
    private ImageMode _mode;
    private float _fillAmount = 1f;
    private bool _keepsAspect;

    public Sprite? Sprite
    {
        get => _sprite;
        set
        {
            if (SetShown(ref _sprite, value) && IsRunning)
            {
                Node.Rect?.MarkForLayout();
            }
        }
    }

    public ImageMode Mode
    {
        get => _mode;
        set => SetShown(ref _mode, value);
    }

    /// <summary>The visible share of the picture's height, from the bottom. From 0 to 1.</summary>
    public float FillAmount
    {
        get => _fillAmount;
        set => SetShown(ref _fillAmount, float.IsNaN(value) ? 0f : Math.Clamp(value, 0f, 1f));
    }

    /// <summary>Whether to show the picture without distortion, as large as fits.</summary>
    public bool KeepsAspect
    {
        get => _keepsAspect;
        set => SetShown(ref _keepsAspect, value);
    }

    /// <summary>
    /// Number of window pixels for one pixel of the picture, on an overlay canvas. If it is far above 1, the picture
    /// looks blurred. It is 0 for pictures that may be stretched, such as glows and pictures with borders.
    /// </summary>
    public float PixelStretch =>
        _sprite is { IsSliced: false, IsSoft: false } && _mode != ImageMode.Tiled && Node.Rect is { } rect
            ? StretchOf(CopyFor(PictureIn(rect), Matrix3x2.Identity), PictureIn(rect), Matrix3x2.Identity) : 0f;

    public LayoutWish Measure(int axis)
    {
        var length = _sprite switch
        {
            null => 0f,
            { IsSliced: true } s => axis == 0 ? s.Border.X + s.Border.Z : s.Border.Y + s.Border.W,
            _ => _sprite.Size[axis],
        };
        return new LayoutWish(0f, length);
    }

    protected override void Draw(DrawList list, in DrawScope scope, UiRect rect)
    {
        var frame = rect.LocalBox;
        if (frame.Size.X <= 0f || frame.Size.Y <= 0f || _fillAmount <= 0f)
        {
            return;
        }

        var box = PictureIn(rect);
        var shown = _mode == ImageMode.Cover ? frame : box;
        if (_fillAmount < 1f)
        {
            shown = new Box(shown.Min, shown.Max with { Y = shown.Min.Y + (shown.Size.Y * _fillAmount) });
        }

        if (_sprite == null)
        {
            Add(list, scope, null, shown, default);
        }
        else if (_mode == ImageMode.Tiled && Tiles(box) is <= MaxTiles)
        {
            DrawTiles(list, scope, shown);
        }
        else if (_sprite.IsSliced)
        {
            DrawSlices(list, scope, box, shown);
        }
        else
        {
            var copy = CopyFor(box, scope.View);
            AddCut(list, scope, copy, PieceIn(box), new Box(copy.UvMin, copy.UvMax), shown);
        }
    }

    /// <summary>Returns the picture, or its larger copy if there is one and the picture has too few pixels.</summary>
    private Sprite CopyFor(in Box box, in Matrix3x2 view) =>
        _sprite!.Large is { } large && StretchOf(_sprite, box, view) > MaxStretch ? large : _sprite;

    private float StretchOf(Sprite copy, in Box box, in Matrix3x2 view)
    {
        var shown = PieceIn(box).Size * Vector2.Abs(Node.WorldScale * new Vector2(view.M11, view.M22));
        var stretch = shown / Vector2.Max(copy.PixelSize, Vector2.One);
        return Math.Max(stretch.X, stretch.Y);
    }

    /// <summary>
    /// Returns the area of the whole picture. With <see cref="ImageMode.Cover"/>, it may be larger than the rectangle.
    /// </summary>
    private Box PictureIn(UiRect rect)
    {
        var box = rect.LocalBox;
        if (_sprite == null || !(_keepsAspect || _mode == ImageMode.Cover))
        {
            return box;
        }

        var size = Vector2.Max(_sprite.Size, new Vector2(1e-3f));
        var scale = box.Size / size;
        var whole = size * (_mode == ImageMode.Cover ? Math.Max(scale.X, scale.Y) : Math.Min(scale.X, scale.Y));
        // With Cover, the side of the pivot stays visible.
        var min = _mode == ImageMode.Cover ? box.Min - ((whole - box.Size) * rect.Pivot) : box.Center - (whole / 2f);
        return new Box(min, min + whole);
    }

    /// <summary>
    /// Returns the part of the picture's area that the piece on the texture page covers; see
    /// <see cref="Sprite.PieceMin"/>.
    /// </summary>
    private Box PieceIn(in Box box)
    {
        var scale = box.Size / Vector2.Max(_sprite!.Size, new Vector2(1e-3f));
        return new Box(box.Min + (_sprite.PieceMin * scale), box.Min + (_sprite.PieceMax * scale));
    }

    private float Tiles(in Box box)
    {
        var times = box.Size / Vector2.Max(_sprite!.Size, new Vector2(1e-3f));
        return MathF.Ceiling(times.X) * MathF.Ceiling(times.Y);
    }

    private void DrawTiles(DrawList list, in DrawScope scope, in Box box)
    {
        var size = _sprite!.Size;
        var uv = new Box(_sprite.UvMin, _sprite.UvMax);
        for (var y = box.Min.Y; y < box.Max.Y; y += size.Y)
        {
            for (var x = box.Min.X; x < box.Max.X; x += size.X)
            {
                var corner = new Vector2(x, y);
                AddCut(list, scope, _sprite, new Box(corner + _sprite.PieceMin, corner + _sprite.PieceMax), uv, box);
            }
        }
    }

    private void DrawSlices(DrawList list, in DrawScope scope, in Box box, in Box shown)
    {
        var (border, size) = (_sprite!.Border, _sprite.Size);

        // If the borders don't fit, shrink both borders of an axis by the same factor.
        var shrinkX = Math.Min(1f, box.Size.X / Math.Max(border.X + border.Z, 1e-3f));
        var shrinkY = Math.Min(1f, box.Size.Y / Math.Max(border.Y + border.W, 1e-3f));
        Span<float> xs = [box.Min.X, box.Min.X + (border.X * shrinkX), box.Max.X - (border.Z * shrinkX), box.Max.X];
        Span<float> ys = [box.Min.Y, box.Min.Y + (border.Y * shrinkY), box.Max.Y - (border.W * shrinkY), box.Max.Y];
        Span<float> us = [0f, border.X / size.X, 1f - (border.Z / size.X), 1f];
        Span<float> vs = [0f, border.Y / size.Y, 1f - (border.W / size.Y), 1f];
        var (uv, uvSize) = (_sprite.UvMin, _sprite.UvMax - _sprite.UvMin);
        for (var row = 0; row < 3; row++)
        {
            for (var column = 0; column < 3; column++)
            {
                AddCut(
                    list,
                    scope,
                    _sprite,
                    new Box(new Vector2(xs[column], ys[row]), new Vector2(xs[column + 1], ys[row + 1])),
                    new Box(uv + (uvSize * new Vector2(us[column], vs[row])), uv + (uvSize * new Vector2(us[column + 1], vs[row + 1]))),
                    shown);
            }
        }
    }

    private void AddCut(DrawList list, in DrawScope scope, Sprite copy, in Box place, in Box uv, in Box shown)
    {
        var cut = place.Cut(shown);
        if (cut.Size.X <= 0f || cut.Size.Y <= 0f)
        {
            return;
        }

        var perUnit = uv.Size / place.Size;
        Add(
            list, scope, copy.Page, cut,
            new Box(uv.Min + ((cut.Min - place.Min) * perUnit), uv.Max + ((cut.Max - place.Max) * perUnit)));
    }
}
