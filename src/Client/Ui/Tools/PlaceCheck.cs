using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Ui.Tools;

/// <summary>Finds texts and controls that players can't see or touch as a whole, since they stand out of the room that their screen has.</summary>
public static class PlaceCheck
{
    /// <summary>In window pixels: frames may touch the edge, and pulsing figures pass it.</summary>
    private const float Slack = 6f;

    /// <param name="shown">All that it shows now is looked at, but for what stands in a battlefield.</param>
    /// <param name="room">In window pixels.</param>
    /// <param name="name">Of the room, for the report.</param>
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

    /// <summary>What scrolls may be out of sight; the frame in which it does may not.</summary>
    private static Node FindOutermostMask(Node piece)
    {
        var found = piece;
        for (var node = piece; node != null; node = node.Parent)
        {
            found = node.Get<RectMask>() == null ? found : node;
        }

        return found;
    }

    /// <summary>What covers the whole room, as a shade does, may be larger.</summary>
    private static bool StandsOut(Box piece, Box room)
    {
        var (low, high) = (piece.Min - room.Min, room.Max - piece.Max);
        return Math.Min(Math.Min(low.X, low.Y), Math.Min(high.X, high.Y)) < -Slack && Math.Max(Math.Max(low.X, low.Y), Math.Max(high.X, high.Y)) > Slack;
    }
}
