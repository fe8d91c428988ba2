using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Finds texts and controls that aren't completely inside the available area, so that players can't see or touch all of
/// them.
/// </summary>
public static class PlaceCheck
{
    /// <summary>
    /// Distance by which an element may extend beyond the available area, in window pixels. Pulsing elements need some
    /// room.
    /// </summary>
    private const float Slack = 6f;

    /// <param name="shown">Node to check, with all active nodes inside it except battlefields.</param>
    /// <param name="room">The available area, in window pixels.</param>
    /// <param name="name">Name of the area in the messages.</param>
    public static IEnumerable<string> Find(Node shown, Box room, string name)
    {
        var (labels, controls) = (new List<Label>(), new List<Control>());
        shown.GetAllInChildren(labels);
        shown.GetAllInChildren(controls);
        return labels.Where(static label => label.Text != "").Select(static label => label.Node)
            .Concat(controls.Where(static control => control.Interactable).Select(static control => control.Node))
            .Where(static node => Canvas.Of(node) is { Camera: null })
            .Select(FindOutermostMask)
            .Distinct()
            .Where(node => StandsOut(node.Get<Label>()?.WorldLetters ?? node.Rect!.WorldBox, room))
            .Select(node => $"{node} stands out of {name}");
    }

    /// <summary>
    /// Finds the element to check. For clipped content, for example in a scroll area, this is the outermost element
    /// that clips it.
    /// </summary>
    private static Node FindOutermostMask(Node piece)
    {
        var found = piece;
        for (var node = piece; node != null; node = node.Parent)
        {
            found = node.Get<RectMask>() == null ? found : node;
        }

        return found;
    }

    /// <summary>
    /// Whether an element isn't completely inside the available area. Elements that cover the whole area, such as a
    /// dark background, may be larger.
    /// </summary>
    private static bool StandsOut(Box piece, Box room)
    {
        var (low, high) = (piece.Min - room.Min, room.Max - piece.Max);
        return Math.Min(Math.Min(low.X, low.Y), Math.Min(high.X, high.Y)) < -Slack && Math.Max(Math.Max(low.X, low.Y), Math.Max(high.X, high.Y)) > Slack;
    }
}
