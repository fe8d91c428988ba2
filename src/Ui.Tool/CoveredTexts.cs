using System.Numerics;
using Kesh.Client.Ui.Tools;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using SkiaSharp;

namespace Kesh.Ui.Tool;

/// <summary>
/// Finds texts that players see on top of each other. It paints the texts one without the other, so texts behind
/// something else and lines whose letters don't touch never count.
/// </summary>
internal sealed class CoveredTexts(Stage stage, DrawListPainter painter)
{
    /// <summary>Area that the letters of two texts may share, as a share of the smaller font size squared.</summary>
    private const float LeastCommon = 0.06f;

    /// <summary>
    /// Distance from which a text counts as flying, as a share of its font size. It is the distance between the places
    /// at <see cref="NotePlaces"/> and <see cref="Find"/>. Flying texts may cross others.
    /// </summary>
    private const float FlyingDistance = 0.25f;

    /// <summary>Smallest difference of a colour channel that counts as a change.</summary>
    private const int LeastChange = 40;

    private readonly Dictionary<Label, Vector2> _places = [];

    /// <summary>Remembers where all texts are. Call this about 0.1 seconds before <see cref="Find"/>.</summary>
    public void NotePlaces()
    {
        _places.Clear();
        var labels = new List<Label>();
        stage.Root.GetAllInChildren(labels);
        labels.ForEach(label => _places[label] = label.WorldLetters.Center);
    }

    public IEnumerable<string> Find()
    {
        var overlaps = OverlapCheck.Find(stage.Root).Where(overlap => !IsFlying(overlap.One) && !IsFlying(overlap.Other)).ToList();
        if (overlaps.Count == 0)
        {
            return [];
        }

        var layers = Separate(overlaps);
        var tints = layers.Keys.ToDictionary(static label => label, static label => label.Tint);
        using var ground = PaintLayer(0);
        var pictures = Enumerable.Range(1, layers.Values.Max()).Select(PaintLayer).ToList();
        foreach (var (label, tint) in tints)
        {
            label.Tint = tint;
        }

        var found = overlaps.Where(overlap =>
            CountCommon(overlap, ground, pictures[layers[overlap.One] - 1], pictures[layers[overlap.Other] - 1])
            > LeastCommon * MathF.Pow(Math.Min(overlap.One.PixelSize, overlap.Other.PixelSize), 2f)).Select(static overlap => $"{overlap}").ToList();
        pictures.ForEach(static picture => picture.Dispose());
        return found;

        // Paints the frame with only those of the texts that belong to the layer.
        SKBitmap PaintLayer(int layer)
        {
            foreach (var (label, tint) in tints)
            {
                label.Tint = layers[label] == layer ? tint : tint with { A = 0 };
            }

            stage.MarkChanged();
            stage.Loop.Step(0);
            var picture = new SKBitmap(new SKImageInfo((int)stage.Size.X, (int)stage.Size.Y, SKColorType.Rgba8888, SKAlphaType.Premul));
            using var canvas = new SKCanvas(picture);
            canvas.Clear(SKColors.Black);
            painter.Paint(stage.DrawList, canvas, stage.Size.Y);
            return picture;
        }
    }

    /// <summary>Puts texts that overlap into different layers. The first layer is 1.</summary>
    private static Dictionary<Label, int> Separate(List<TextOverlap> overlaps)
    {
        var layers = new Dictionary<Label, int>();
        foreach (var label in overlaps.SelectMany(static overlap => new[] { overlap.One, overlap.Other }).Distinct())
        {
            var taken = overlaps.Where(overlap => overlap.One == label || overlap.Other == label)
                .Select(overlap => layers.GetValueOrDefault(overlap.One == label ? overlap.Other : overlap.One)).ToHashSet();
            layers[label] = Enumerable.Range(1, taken.Count + 1).First(layer => !taken.Contains(layer));
        }

        return layers;
    }

    /// <summary>Returns the number of pixels that both texts change.</summary>
    private int CountCommon(TextOverlap overlap, SKBitmap ground, SKBitmap one, SKBitmap other)
    {
        var (min, max) = (Vector2.Max(overlap.Common.Min, Vector2.Zero), Vector2.Min(overlap.Common.Max, stage.Size));
        var count = 0;
        for (var y = (int)(stage.Size.Y - max.Y); y < stage.Size.Y - min.Y; y++)
        {
            for (var x = (int)min.X; x < max.X; x++)
            {
                var color = ground.GetPixel(x, y);
                count += Differ(color, one.GetPixel(x, y)) && Differ(color, other.GetPixel(x, y)) ? 1 : 0;
            }
        }

        return count;
    }

    private static bool Differ(SKColor one, SKColor other) =>
        Math.Max(Math.Abs(one.Red - other.Red), Math.Max(Math.Abs(one.Green - other.Green), Math.Abs(one.Blue - other.Blue))) >= LeastChange;

    private bool IsFlying(Label label) => !_places.TryGetValue(label, out var place)
        || Vector2.Distance(place, label.WorldLetters.Center) > FlyingDistance * label.PixelSize;
}
