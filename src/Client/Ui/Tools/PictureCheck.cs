using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Tools;

/// <summary>Finds pictures that look blurred, because they are shown much larger than they were drawn.</summary>
public static class PictureCheck
{
    /// <summary>Window pixels for a pixel of the picture.</summary>
    private const float MostStretch = 1.5f;

    /// <param name="shown">
    /// All that it shows now is looked at, except what is in a battlefield. Its pictures have to be loaded.
    /// </param>
    public static IEnumerable<string> Find(Node shown)
    {
        var images = new List<Image>();
        shown.GetAllInChildren(images);
        foreach (var image in images.Where(static image => Canvas.Of(image.Node) is { Camera: null }))
        {
            if (image.PixelStretch > MostStretch)
            {
                yield return $"{image.Sprite} is shown {image.PixelStretch:0.0} times as large as it is drawn ({image.Node})";
            }
        }
    }
}
