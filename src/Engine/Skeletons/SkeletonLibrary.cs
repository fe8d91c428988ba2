using Kesh.Engine.Drawing;
using Kesh.Runtime;

namespace Kesh.Engine.Skeletons;

/// <summary>Every skeleton file once, with its pictures.</summary>
/// <param name="readText">Gives a file's text by its path.</param>
/// <param name="findSprite">Gives the picture of a part by "drawing.svg#part".</param>
public sealed class SkeletonLibrary(Func<string, string> readText, Func<string, Sprite?> findSprite)
{
    private readonly SkeletonReader _reader = new(readText);
    private readonly Dictionary<string, SkeletonData> _known = [];

    /// <summary>A broken or missing file is logged once and shows as a bare square that has no animations.</summary>
    public SkeletonData Get(string path)
    {
        if (!_known.TryGetValue(path, out var data))
        {
            data = Load(path);
            _known.Add(path, data);
        }

        return data;
    }

    private SkeletonData Load(string path)
    {
        try
        {
            var data = _reader.Read(path);
            foreach (var figure in data.Figures)
            {
                for (var i = 0; i < figure.Sprites.Length; i++)
                {
                    figure.Sprites[i] = findSprite($"{figure.Rig.ArtPath}#{figure.Rig.Parts[i].Name}");
                }
            }

            return data;
        }
        catch (FormatException error)
        {
            Log.Error($"#art# Can't load the skeleton {error.Message}");
            return new SkeletonData(path, new Figure(new Rig
            {
                Path = path,
                ArtPath = "",
                Scale = 1f,
                Origin = default,
                Bones = [new Bone("missing", -1, default)],
                Parts = [new Part("missing", 0, true)],
                Animations = [],
            }));
        }
    }
}
