/*
 * Turns the "tween" and "deck-tween" elements of a file into animation components. ViewBuilder
 * queues both calls until the nodes of the file exist, so an "on" id may name a node that comes
 * later. Add collects the named sequences of a view in one TweenAnimation on the view's node,
 * while AddDeck puts a DeckTweenAnimation on the node it is given.
 */
using System.Numerics;
using Kesh.Client.Ui.Tweens;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Clips;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Markup;

/// <summary>Reads the tweens of a view.</summary>
internal static class TweenMaker
{
    private static readonly Dictionary<string, AnimType> Types = new()
    {
        ["delay"] = AnimType.Delay, ["image-alpha"] = AnimType.ChangeImageAlpha, ["alpha"] = AnimType.GroupAlpha,
        ["x"] = AnimType.RectPosX, ["y"] = AnimType.RectPosY, ["width"] = AnimType.RectWidth, ["height"] = AnimType.RectHeight,
        ["scale"] = AnimType.Scale, ["top"] = AnimType.Top, ["anchors"] = AnimType.Anchors, ["pivot"] = AnimType.Pivot,
        ["x-share"] = AnimType.RectWidthPos, ["preferred-width"] = AnimType.LayoutElementPreferredWidth,
        ["preferred-height"] = AnimType.LayoutElementPreferredHeight,
    };

    public static void Add(ViewBuilder builder, ReferenceView view, MarkupElement element) =>
        view.Node.GetOrAdd<TweenAnimation>().Sequences.Add(
            new Sequence(element.Required("name"), [.. element.Children.Select(step => ReadStep(builder, view, step))]));

    public static void AddDeck(ViewBuilder builder, Node node, MarkupElement element) => node.Add(new DeckTweenAnimation(
        builder.Find<LineLayout>(element, element.Required("on")),
        Curve.Parse(element["curve"] ?? "0:0~out-quad 1:1"),
        element.Number("time", 0.4f),
        element.Number("offset", 0.1f)));

    private static SequenceItem ReadStep(ViewBuilder builder, ReferenceView view, MarkupElement step)
    {
        var type = Types[step.Name];
        // These types have no single target number, so "to" isn't read and To stays 0. Anchors
        // need "min" and "max", a pivot only "min", and a delay neither.
        var isPlace = type is AnimType.Anchors or AnimType.Pivot or AnimType.Delay;
        // A delay acts on no node. Other steps act on the node named by "on", or else on the
        // view's own. From stays null without "from", which keeps it distinct from a start at 0.
        return new SequenceItem
        {
            Type = type,
            Duration = step.Number("time"),
            Item = type == AnimType.Delay ? null : step["on"] is { } id ? builder.Find(step, id) : view.Node,
            From = step.Has("from") ? step.Number("from") : null,
            To = isPlace ? 0f : step.ReadNumber(step.Required("to")),
            Min = type is AnimType.Anchors or AnimType.Pivot ? step.ReadPair(step.Required("min")) : Vector2.Zero,
            Max = type == AnimType.Anchors ? step.ReadPair(step.Required("max")) : Vector2.Zero,
        };
    }
}
