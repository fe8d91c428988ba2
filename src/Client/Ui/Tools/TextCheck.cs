using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Tools;

/// <summary>Finds texts that players can't read: they stand out of their boxes, or have shrunk too much to fit in.</summary>
public static class TextCheck
{
    /// <summary>Font size in window pixels.</summary>
    private const float Smallest = 10f;

    /// <summary>Of all that the node shows now, but for the names and numbers in a battlefield.</summary>
    public static IEnumerable<string> Find(Node shown)
    {
        var labels = new List<Label>();
        shown.GetAllInChildren(labels);
        foreach (var label in labels.Where(static label => label.Text != "" && Canvas.Of(label.Node) is { Camera: null }))
        {
            if (!label.FitsBox)
            {
                yield return $"\"{label.Text}\" doesn't fit its box ({label.Node})";
            }
            else if (label.PixelSize < Smallest - 0.05f)
            {
                yield return $"\"{label.Text}\" has letters of {label.PixelSize:0.0} pixels ({label.Node})";
            }
        }
    }
}
