using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Tools;

/// <summary>Finds texts whose lines overlap.</summary>
public static class OverlapCheck
{
    /// <summary>
    /// Width or height that two texts may share, in window pixels. Letters rarely fill the whole height of their line.
    /// </summary>
    private const float Slack = 1f;

    /// <summary>Returns all pairs of texts that would cover each other if nothing between them hid one.</summary>
    /// <param name="shown">Node to check, with all active nodes inside it except battlefields.</param>
    public static IEnumerable<TextOverlap> Find(Node shown)
    {
        var labels = new List<Label>();
        shown.GetAllInChildren(labels);
        var texts = labels.Where(static label => label.Text.AsSpan().Trim().Length > 0 && Canvas.Of(label.Node) is { Camera: null })
            .Select(static label => (Label: label, Box: FindSeenPart(label))).ToList();
        for (var i = 0; i < texts.Count; i++)
        {
            for (var other = i + 1; other < texts.Count; other++)
            {
                if (texts[i].Box.Overlaps(texts[other].Box, Slack))
                {
                    yield return new TextOverlap(texts[i].Label, texts[other].Label, texts[i].Box.Cut(texts[other].Box));
                }
            }
        }
    }

    /// <summary>Returns the part of a text's lines that no scroll area or other mask cuts off.</summary>
    private static Box FindSeenPart(Label label)
    {
        var seen = label.WorldLetters;
        for (var node = label.Node; node != null; node = node.Parent)
        {
            seen = node.Get<RectMask>() == null ? seen : seen.Cut(node.Rect!.WorldBox);
        }

        return seen;
    }
}

/// <summary>Two texts whose lines overlap.</summary>
/// <param name="Common">The part that both take, in window pixels.</param>
public sealed record TextOverlap(Label One, Label Other, Box Common)
{
    public override string ToString() => $"\"{One.Text}\" and \"{Other.Text}\" cover each other ({One.Node}, {Other.Node})";
}
