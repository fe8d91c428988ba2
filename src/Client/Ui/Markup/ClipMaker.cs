using Kesh.Client.Ui.States;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Markup;

/// <summary>Reads the clips of a view, which are animations with keys and events.</summary>
internal static class ClipMaker
{
    /// <summary>
    /// Makes a clip. Its events go to the node in the clip's "on" attribute. Without this attribute, they go to the
    /// element that contains the clip.
    /// </summary>
    public static ViewClip Make(ViewBuilder builder, MarkupElement element, Node view)
    {
        var (clip, ids) = (Read(element), builder.Ids);
        var made = new ViewClip(clip.Name, () => new BoundClip(clip, element["on"] is { } on ? Find(on) : view, Find));
        if (clip.Tracks.Any(static track => track.WideCurve != null))
        {
            builder.WithShape(made.Arrange);
        }

        return made;

        Node Find(string id) => id == "" ? view : ids.Find(id) ?? throw element.Fault($"nothing here has the id \"{id}\"");
    }

    /// <summary>
    /// Checks that the clip's targets exist and, in a preview, that the clip can change them. Otherwise, a mistake
    /// would be noticed only when the clip is played.
    /// </summary>
    public static void Check(ViewBuilder builder, MarkupElement element, Node view)
    {
        var target = element["on"] is { } on ? builder.Find(element, on) : view;
        foreach (var part in element.Children)
        {
            var node = part["on"] is { } id ? builder.Find(part, id) : target;
            if (builder.Library.IsPreview && part.Name != "event" && !Clip.CanChange(node, part.Name))
            {
                throw part.Fault($"\"{node.Name}\" has no {part.Name} to change");
            }
        }
    }

    private static Clip Read(MarkupElement element)
    {
        var tracks = new List<ClipTrack>();
        var events = new List<ClipEvent>();
        foreach (var child in element.Children)
        {
            if (child.Name == "event")
            {
                events.Add(new ClipEvent(child.Number("at"), child.Required("name"), child["value"] ?? ""));
                continue;
            }

            try
            {
                tracks.Add(Clip.Track(child["on"] ?? "", child.Name, child.Required("keys"), child["wide-keys"]));
            }
            catch (FormatException error) when (error is not MarkupException)
            {
                throw child.Fault(error.Message);
            }
        }

        events = [.. events.OrderBy(static e => e.Time)];
        var clip = new Clip(element.Required("name"), element.Has("length") ? element.Number("length") : null, element.Is("loop"), tracks, events);
        if (events.Exists(e => e.Time > clip.Length))
        {
            throw element.Fault($"the clip lasts {clip.Length} s: nobody would hear of an event after that");
        }

        return clip;
    }
}
