using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Finds texts that don't fit into their box, or that players can't read because the letters are too small.
/// </summary>
public static class TextCheck
{
    /// <summary>Minimum font size, in window pixels.</summary>
    private const float Smallest = 10f;

    /// <summary>Checks the texts on the node and all active nodes inside it, except those in battlefields.</summary>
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
