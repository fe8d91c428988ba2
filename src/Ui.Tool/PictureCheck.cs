using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Ui.Tool;

/// <summary>Finds pictures that look blurred because they are shown much larger than they were drawn.</summary>
internal static class PictureCheck
{
    /// <summary>Maximum number of window pixels for each pixel of a picture.</summary>
    private const float MaxStretch = 1.5f;

    /// <param name="shown">
    /// Node to check, with all active nodes inside it except battlefields. Its pictures must be loaded.
    /// </param>
    public static IEnumerable<string> Find(Node shown)
    {
        var images = new List<Image>();
        shown.GetAllInChildren(images);
        foreach (var image in images.Where(static image => Canvas.Of(image.Node) is { Camera: null }))
        {
            if (image.PixelStretch > MaxStretch)
            {
                yield return $"{image.Sprite} is shown {image.PixelStretch:0.0} times as large as it is drawn ({image.Node})";
            }
        }
    }
}
