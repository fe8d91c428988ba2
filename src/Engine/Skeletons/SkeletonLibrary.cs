using Kesh.Engine.Art;
using Kesh.Engine.Drawing;

namespace Kesh.Engine.Skeletons;

/// <summary>Loads skeletons, each only once, and finds their pictures.</summary>
/// <param name="readText">Returns the text of the file with this path.</param>
/// <param name="findSprite">Returns the picture of a part or its rim, by a name such as "folder/drawing#part".</param>
public sealed class SkeletonLibrary(Func<string, string> readText, Func<string, Sprite?> findSprite)
{
    private readonly Library<SkeletonData> _files = new(
        "skeleton", path => WithSprites(new SkeletonReader(readText).Read(path), findSprite), StandIn);

    /// <summary>
    /// Returns a skeleton. If its file can't be read, the result is a plain square without animations.
    /// </summary>
    public SkeletonData Get(string path) => _files.Get(path);

    private static SkeletonData WithSprites(SkeletonData data, Func<string, Sprite?> findSprite)
    {
        foreach (var figure in data.Figures)
        {
            var drawing = Path.ChangeExtension(figure.Rig.ArtPath, null);
            for (var i = 0; i < figure.Sprites.Length; i++)
            {
                var part = $"{drawing}#{figure.Rig.Parts[i].Name}";
                figure.Sprites[i] = findSprite(part);
                figure.Rims[i] = ArtRims.Has(part) ? findSprite(ArtRims.Of(part)) : null;
            }
        }

        return data;
    }

    private static SkeletonData StandIn(string path) => new(path, new Figure(new Rig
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
