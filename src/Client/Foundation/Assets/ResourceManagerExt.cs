using System.Diagnostics;
using Kesh.Core.Text;
using Kesh.Engine.Drawing;
using Kesh.Engine.Scenes;
using Kesh.Runtime;

namespace Kesh.Client.Foundation.Assets;

/// <summary>Loads assets by path. The result is null if an asset doesn't exist.</summary>
public static class ResourceManagerExt
{
    public const float SINGLE_LOAD_TIMEOUT_WARNING = 0.5f;

    private static IAssetSource? _source;

    /// <summary>Where assets are loaded from. It must be set before the first asset is used.</summary>
    public static IAssetSource Source
    {
        get => _source ?? throw new InvalidOperationException("Nothing says yet where assets come from.");
        set => _source = value;
    }

    public static void Reset() => _source = null;

    /// <param name="nullable">Whether the asset may be missing. If not, a missing asset is logged as an error.</param>
    public static T? LoadResource<T>(string path, bool nullable = true)
        where T : class
    {
        try
        {
            var start = Stopwatch.GetTimestamp();
            var asset = Source.Load<T>(path);
            if (asset == null && !nullable)
            {
                Log.Error($"Can't load resource: {path}");
            }

            ShowLoadingWarning(path, start, SINGLE_LOAD_TIMEOUT_WARNING);
            return asset;
        }
        catch (Exception error)
        {
            Log.Error($"FAILURE! Can't load resource: {path}", error);
            return null;
        }
    }

    /// <summary>Loads a part of a drawing: "ui/icons/coin" is the part "coin" of the drawing "ui/icons".</summary>
    public static Sprite? LoadAtlasSprite(string path)
    {
        try
        {
            var slash = path.LastIndexOf('/');
            var (atlas, name) = (path[..slash], path[(slash + 1)..]);
            return Source.Load<Sprite>($"{atlas}#{name}");
        }
        catch (Exception error)
        {
            Log.Error($"FAILURE! Can't load resource: '{path}' {error.Message}");
            return null;
        }
    }

    /// <summary>Loads a whole drawing or, if there is none, a part of one.</summary>
    public static bool TryLoadSprite(string path, out Sprite? sprite)
    {
        sprite = LoadResource<Sprite>(path) ?? LoadAtlasSprite(path);
        return sprite != null;
    }

    /// <summary>Loads a template. "Assets/Resources/" and ".prefab" in the path are ignored.</summary>
    public static Template? LoadPrefab(string? fullPath)
    {
        if (fullPath.IsEmpty())
        {
            return null;
        }

        var path = fullPath.Replace(".prefab", "").Replace("Assets/Resources/", "");
        var template = Source.Load<Template>(path);
        if (template == null)
        {
            Log.Error($"Can't load prefab: {path}");
        }

        return template;
    }

    public static byte[]? LoadBinaryFromResources(string path, bool isNullable = false) =>
        LoadResource<byte[]>(path, isNullable);

    public static void ShowLoadingWarning(string path, long startTime, float timeout)
    {
        if (Stopwatch.GetElapsedTime(startTime).TotalSeconds > timeout)
        {
            Log.Warning($"Loading the object {path} takes too long time.");
        }
    }
}
