using System.Collections.Concurrent;
using Kesh.Runtime;

namespace Kesh.Engine.Art;

/// <summary>
/// Draws the sheets of a group, or reads them from disk if they were drawn before. Runs on background threads.
/// </summary>
internal sealed class ArtWorkshop(string artFolder, ArtCache cache)
{
    /// <summary>The drawing threads. One core stays free for the frames that are shown in the meantime.</summary>
    private readonly ArtWorkers _workers = new() { Most = Math.Max(1, Environment.ProcessorCount - 1) };

    /// <summary>
    /// Reduces the drawing threads to a quarter of the processor's cores, so that the others are free for the game's
    /// frames.
    /// </summary>
    public void GiveWay() => _workers.Most = Math.Max(1, Environment.ProcessorCount / 4);

    /// <summary>Returns the sheets of a group. Drawings that can't be drawn are left out.</summary>
    /// <param name="order">Groups with lower numbers are drawn first, if they have to be drawn.</param>
    public async Task<List<ArtSheet>> Make(string group, float scale, int order)
    {
        var paths = DrawingsOf(group);
        var key = ArtCache.KeyOf(artFolder, paths, scale);
        var sheets = cache.Read(group, key) ?? await Draw(group, key, paths, scale, order).ConfigureAwait(false);
        sheets.ForEach(static sheet => sheet.UnpackEarly());
        return sheets;
    }

    /// <summary>
    /// Draws a group in advance, unless it is already on disk. Groups that were requested are drawn first.
    /// </summary>
    public async Task Prepare(string group, float scale)
    {
        var paths = DrawingsOf(group);
        var key = ArtCache.KeyOf(artFolder, paths, scale);
        if (!cache.Has(group, key))
        {
            await Draw(group, key, paths, scale, int.MaxValue).ConfigureAwait(false);
        }
    }

    private async Task<List<ArtSheet>> Draw(string group, string key, string[] paths, float scale, int order)
    {
        var pictures = new ConcurrentBag<ArtPicture>();
        var drawn = 0;
        await _workers.Do(order, paths, path =>
        {
            var name = Path.ChangeExtension(Path.GetRelativePath(artFolder, path), null).Replace('\\', '/');
            ArtHeader header;
            try
            {
                header = ArtHeader.Read(path);
            }
            catch (FormatException)
            {
                // Log nothing here, because the library logs an invalid drawing when its picture is requested.
                return;
            }

            try
            {
                foreach (var picture in ArtPainter.Paint(path, name, header, scale))
                {
                    pictures.Add(picture);
                }

                Interlocked.Increment(ref drawn);
            }
            catch (Exception error)
            {
                // The SVG library can throw any kind of exception. Leave out this picture and draw the others.
                Log.Error($"#art# {path} {(error is FormatException ? error.Message : $"can't be drawn: {error.Message}")}");
            }
        }).ConfigureAwait(false);

        var sheets = ArtPacker.Pack(pictures);
        var blocks = sheets.SelectMany(static sheet => Enumerable.Range(0, sheet.Pixels.Blocks.Length).Select(i => (sheet.Pixels, Block: i)));
        await _workers.Do(order, blocks.ToArray(), static block => block.Pixels.Pack(block.Block)).ConfigureAwait(false);
        sheets.ForEach(static sheet => sheet.Pixels.Shrink());
        SpareMemory.Release();

        // A group with a broken drawing isn't saved, so that the error is logged again next time.
        if (drawn == paths.Length)
        {
            Keep(group, key, sheets);
        }

        return sheets;
    }

    private void Keep(string group, string key, List<ArtSheet> sheets)
    {
        try
        {
            cache.Write(group, key, sheets);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"#art# The pictures of {group} can't be kept on disk: {error.Message}");
        }
    }

    private string[] DrawingsOf(string group)
    {
        var folder = Path.Combine(artFolder, group);
        if (!Directory.Exists(folder))
        {
            return [];
        }

        var depth = group.Length > 0 ? SearchOption.AllDirectories : SearchOption.TopDirectoryOnly;
        var paths = Directory.GetFiles(folder, "*.svg", depth);
        Array.Sort(paths, StringComparer.Ordinal);
        return paths;
    }
}
