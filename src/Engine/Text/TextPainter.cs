using System.Numerics;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Text;

/// <summary>
/// Adds the items of a text to the draw list: first all shadows, then all outlines, then the characters and pictures.
/// </summary>
internal sealed class TextPainter(GlyphAtlas glyphs)
{
    /// <summary>
    /// Maximum font size, in pixels, for which characters have shapes of the exact size. Larger texts are stretched,
    /// because their shapes would fill the page.
    /// </summary>
    private const int LargestShape = 160;

    /// <summary>
    /// Maximum font size, in pixels, at which each character can have a second shape that is moved to the right by half
    /// a pixel. Without these, small characters would be spaced unevenly.
    /// </summary>
    private const int LargestHalved = 40;

    /// <summary>
    /// Font sizes, in pixels, for which shapes are created if a text glides. At sizes in between, these shapes are
    /// scaled.
    /// </summary>
    private static readonly int[] GlidingSizes = [8, 12, 17, 24, 34, 48, 68, 96, 136];

    private Matrix3x2 _lastPlace;
    private Matrix3x2 _shapedAt;
    private int _pixels;
    private int _generation = -1;
    private float _outline;

    /// <summary>Makes the painter look up all shapes again. Call it when the items have changed.</summary>
    public void Forget() => _generation = -1;

    public void Draw(
        Span<TextItem> items, in TextStyle style, float fontSize, DrawList list, in Matrix3x2 world, in DrawScope scope,
        Rgba color)
    {
        var place = world * scope.View;
        var scale = new Vector2(place.M21, place.M22).Length();
        if (items.IsEmpty || fontSize * scale < 0.5f || !float.IsFinite(scale))
        {
            return;
        }

        // A text that doesn't move can be aligned to pixels. While it moves or grows, it keeps the same shapes until
        // they are far too small or too large, so that it changes smoothly.
        var rests = !style.Glides && (place == _lastPlace || _pixels == 0);
        _lastPlace = place;
        var exact = Math.Clamp((int)MathF.Round(fontSize * scale), 1, LargestShape);
        if (style.Glides)
        {
            exact = GlidingSize(exact);
        }

        if (_pixels != exact && (rests || exact > _pixels * 1.4f || exact < _pixels * 0.7f))
        {
            _pixels = exact;
            Forget();
        }

        var snaps = rests && place is { M12: 0f, M21: 0f, M11: > 0f, M22: > 0f } && exact < LargestShape;
        if (snaps && _shapedAt != place)
        {
            _shapedAt = place;
            Forget();
        }

        FindShapes(items, style.Outline);
        var pen = new Pen(list, world, scope, glyphs.Page, snaps ? 1f / scale : fontSize / _pixels, place, snaps);
        if (style.Shadow != Vector2.Zero)
        {
            var shadow = Fade(style.ShadowColor, color);
            foreach (ref readonly var item in items)
            {
                pen.Draw(item, style.Outline > 0f ? item.OutlineShape : item.Shape, style.Shadow * fontSize, shadow);
            }
        }

        if (style.Outline > 0f)
        {
            var outline = Fade(style.OutlineColor, color);
            foreach (ref readonly var item in items)
            {
                pen.Draw(item, item.OutlineShape, Vector2.Zero, outline);
            }
        }

        foreach (ref readonly var item in items)
        {
            if (item.Icon is { } icon)
            {
                DrawIcon(item, icon, fontSize, list, world, scope, color);
            }
            else
            {
                pen.Draw(item, item.Shape, Vector2.Zero, item.Color is { } own ? Fade(own, color) : color);
            }
        }
    }

    /// <summary>
    /// Creates the shapes of a gliding text's characters in advance, for all font sizes between two limits in pixels.
    /// </summary>
    public void PrepareGliding(Span<TextItem> items, float outline, float smallest, float largest)
    {
        foreach (var size in GlidingSizes)
        {
            if (size >= GlidingSize((int)smallest) && size <= GlidingSize((int)MathF.Ceiling(largest)))
            {
                _pixels = size;
                Forget();
                FindShapes(items, outline);
            }
        }

        _pixels = 0;
        Forget();
    }

    private static int GlidingSize(int exact)
    {
        foreach (var size in GlidingSizes)
        {
            if (exact <= size * 1.19f)
            {
                return size;
            }
        }

        return GlidingSizes[^1];
    }

    private static Rgba Fade(Rgba color, Rgba by) => color with { A = (byte)((color.A * by.A) / 255) };

    private static void DrawIcon(
        in TextItem item, Sprite icon, float fontSize, DrawList list, in Matrix3x2 world, in DrawScope scope, Rgba color)
    {
        // Centre the picture on the capital letters, whose height is 0.71 of the font size.
        var height = TextParser.IconHeight * item.Scale * fontSize;
        var min = item.Pen + new Vector2(0f, (0.71f * item.Scale * fontSize - height) / 2f);
        var max = min + new Vector2(item.Advance * fontSize, height);
        list.Add(icon.Page, min, max, icon.UvMin, icon.UvMax, world, scope, Rgba.White with { A = color.A });
    }

    private void FindShapes(Span<TextItem> items, float outline)
    {
        // The atlas can become full while it is asked for shapes. It is then emptied, which makes the shapes found so
        // far invalid, so ask for all of them again.
        for (var tries = 0; tries < 2 && (_generation != glyphs.Generation || _outline != outline); tries++)
        {
            _generation = glyphs.Generation;
            _outline = outline;
            foreach (ref var item in items)
            {
                if (item.Icon != null || item.IsSpace)
                {
                    continue;
                }

                var pixels = Math.Max(1, (int)MathF.Round(_pixels * item.Scale));
                item.Halves = _pixels <= LargestHalved ? HalvesAt(item.Pen.X) : 0;
                item.Shape = glyphs.Get(item.Font, item.Character, pixels, 0, item.Halves);
                item.OutlineShape = outline > 0f
                    ? glyphs.Get(item.Font, item.Character, pixels, Math.Max(1, (int)MathF.Round(outline * pixels * 4f)), item.Halves)
                    : default;
            }
        }
    }

    /// <summary>
    /// Returns 1 if the character has to be moved to the right by half a pixel, and 0 if it can start at a whole one.
    /// </summary>
    private int HalvesAt(float pen)
    {
        var x = (pen * _shapedAt.M11) + _shapedAt.M31;
        return (int)MathF.Round((x - MathF.Floor(x)) * 2f) & 1;
    }

    /// <param name="unit">Size of one pixel of a shape, in the node's units.</param>
    private readonly ref struct Pen(
        DrawList list, Matrix3x2 world, DrawScope scope, TexturePage page, float unit, Matrix3x2 place, bool snaps)
    {
        public void Draw(in TextItem item, in Glyph shape, Vector2 offset, Rgba color)
        {
            if (shape.IsEmpty)
            {
                return;
            }

            var at = item.Pen + offset;
            var halves = item.Halves / 2f;
            if (snaps)
            {
                at = new Vector2(
                    (MathF.Round((at.X * place.M11) + place.M31 - halves) - place.M31) / place.M11,
                    (MathF.Round((at.Y * place.M22) + place.M32) - place.M32) / place.M22);
            }
            else
            {
                at.X -= halves * unit;
            }

            list.Add(page, at + (shape.Min * unit), at + (shape.Max * unit), shape.UvMin, shape.UvMax, world, scope, color);
        }
    }
}
