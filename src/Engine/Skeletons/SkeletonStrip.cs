using System.Numerics;
using SkiaSharp;

namespace Kesh.Engine.Skeletons;

/// <summary>Draws animations as rows of frames into one picture, for people who create them. Needs no window.</summary>
public sealed class SkeletonStrip : IDisposable
{
    private const int Gap = 6;

    private static readonly SKColor Background = new(0x5a, 0x6b, 0x5d);
    private static readonly SKColor Ground = new(0xff, 0xff, 0xff, 0x50);

    private readonly SkeletonData _data;
    private readonly Dictionary<string, SvgPart>[] _art;

    /// <exception cref="FormatException">
    /// A drawing is missing or invalid, or it doesn't have a part that the skeleton moves.
    /// </exception>
    public SkeletonStrip(SkeletonData data, Func<string, string> readText)
    {
        _data = data;
        var drawings = new Dictionary<string, Dictionary<string, SvgPart>>();
        _art = [.. data.Figures.Select(f =>
        {
            if (!drawings.TryGetValue(f.Rig.ArtPath, out var parts))
            {
                parts = Cut(f.Rig.ArtPath, readText);
                drawings.Add(f.Rig.ArtPath, parts);
            }

            var missing = f.Rig.Parts.Where(p => !parts.ContainsKey(p.Name)).Select(p => p.Name).ToList();
            return missing.Count == 0
                ? parts
                : throw new FormatException($"{f.Rig.ArtPath} has no <g id> for: {string.Join(", ", missing)}");
        })];
    }

    /// <summary>
    /// Parts of the drawings that the skeleton doesn't have, often because of a typing error. A drawing that several
    /// different figures share isn't checked, because each of them may use other parts of it.
    /// </summary>
    public IEnumerable<string> UnusedParts => _data.Figures
        .Select((figure, i) => (figure.Rig, Art: _art[i]))
        .Where(one => _data.Figures.All(other => other.Rig.ArtPath != one.Rig.ArtPath || other.Rig.Path == one.Rig.Path))
        .SelectMany(static one => one.Art.Keys.Except(one.Rig.Parts.Select(static part => part.Name)))
        .Distinct();

    /// <summary>Draws one row for each animation. The frames are spread evenly over its length.</summary>
    public SKImage Draw(IReadOnlyList<string> animations, int frames, int height)
    {
        var pose = new SkeletonPose(_data);
        var bounds = Bounds(pose, animations, frames);
        var scale = height / bounds.Height;
        var width = (int)MathF.Ceiling(bounds.Width * scale);
        using var surface = SKSurface.Create(new SKImageInfo(
            Gap + (frames * (width + Gap)), Gap + (animations.Count * (height + Gap))));
        var canvas = surface.Canvas;
        canvas.Clear(Background);
        using var line = new SKPaint { Color = Ground };
        for (var row = 0; row < animations.Count; row++)
        {
            var name = animations[row];
            var top = Gap + (row * (height + Gap));
            for (var i = 0; i < frames; i++)
            {
                var time = Time(name, i, frames);
                var left = Gap + (i * (width + Gap));
                canvas.Save();
                canvas.Translate(left, top);
                canvas.ClipRect(new SKRect(0, 0, width, height));
                canvas.Scale(scale);
                canvas.Translate(-bounds.Left, -bounds.Top);
                canvas.DrawRect(new SKRect(bounds.Left, 0, bounds.Right, 1f / scale), line);
                pose.Set(name, time, _data.IsMeantToLoop(name));
                DrawPose(canvas, pose);
                canvas.Restore();
            }
        }

        return surface.Snapshot();
    }

    public void Dispose()
    {
        foreach (var part in _art.Distinct().SelectMany(a => a.Values))
        {
            part.Picture.Dispose();
        }
    }

    private static Dictionary<string, SvgPart> Cut(string path, Func<string, string> readText)
    {
        try
        {
            return SvgParts.Cut(readText(path)).ToDictionary(p => p.Name);
        }
        catch (Exception error) when (error is FormatException or IOException)
        {
            throw new FormatException($"{path}: {error.Message}", error);
        }
    }

    private void DrawPose(SKCanvas canvas, SkeletonPose pose)
    {
        foreach (var part in pose.Parts)
        {
            canvas.Save();
            canvas.Concat(ToPicture(part.Transform));
            using var alpha = new SKPaint { Color = SKColors.White.WithAlpha((byte)(part.Alpha * 255f)) };
            canvas.DrawPicture(Art(part).Picture, alpha);
            canvas.Restore();
        }
    }

    private SKRect Bounds(SkeletonPose pose, IReadOnlyList<string> animations, int frames)
    {
        var all = SKRect.Empty;
        foreach (var name in animations)
        {
            for (var i = 0; i < frames; i++)
            {
                pose.Set(name, Time(name, i, frames), _data.IsMeantToLoop(name));
                foreach (var part in pose.Parts)
                {
                    var covered = ToPicture(part.Transform).MapRect(Art(part).Bounds);
                    all = all.IsEmpty ? covered : SKRect.Union(all, covered);
                }
            }
        }

        return all.IsEmpty ? new SKRect(0, 0, 1, 1) : all;
    }

    private float Time(string animation, int frame, int frames) =>
        frames < 2 ? 0f : _data.GetDuration(animation) * frame / (frames - 1);

    private SvgPart Art(PosedPart part) => _art[part.Figure][_data.Figures[part.Figure].Rig.Parts[part.Part].Name];

    /// <summary>
    /// Flips a transformation's result vertically, because y points up in the world but down in a picture.
    /// </summary>
    private static SKMatrix ToPicture(Matrix3x2 m) =>
        new(m.M11, m.M21, m.M31, -m.M12, -m.M22, -m.M32, 0f, 0f, 1f);
}
