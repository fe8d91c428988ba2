/*
 * Turns markup elements into working controls by adding engine components to nodes that already
 * exist. Make looks up the element's name in a table of maker functions, runs the one it finds and
 * then makes sure that a control can be touched. AddComponent handles classes that the markup
 * names, and SetFields fills their properties. References to other elements wait in the builder's
 * Later until the file is built, while values that differ between the wide and the upright shape
 * go through WithShape. Previews take the same path, but add sample items, check that files exist
 * and replace some components.
 */
using System.Numerics;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Style;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Particles;
using Kesh.Engine.Skeletons;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;
using Kesh.Engine.Ui.Lists;
using Kesh.Engine.Video;

namespace Kesh.Client.Ui.Markup;

/// <summary>Adds the components that make a node a button, a text, a list and so on.</summary>
internal static class ElementMaker
{
    /// <summary>
    /// Thickness across the scroll direction: the width of a vertical bar, but the height of a
    /// horizontal one.
    /// </summary>
    private const float ScrollBarWidth = 16f;

    /// <summary>
    /// The key is the element's name. A name without an entry is no error here: Make then adds no
    /// component of its own for it.
    /// </summary>
    private static readonly Dictionary<string, Action<ViewBuilder, Node, MarkupElement>> Makers = new()
    {
        ["text"] = MakeText,
        ["button"] = (builder, node, e) =>
        {
            node.Add(new Button { NeedsHandler = true, OffPicture = e["off"] is { } off ? builder.Picture(e, off) : null });
            AddBounce(builder, node, e);
        },
        ["toggle"] = (builder, node, e) =>
        {
            var toggle = node.Add(new Toggle());
            toggle.SetIsOnWithoutNotify(e.Is("on"));
            WithId(builder, e, "mark", mark => toggle.Mark = mark);
            AddBounce(builder, node, e);
        },
        ["switch"] = (_, node, _) => node.Add(new ToggleSlider()),
        ["slider"] = MakeSlider,
        ["input"] = (builder, node, e) =>
        {
            var input = node.Add(new TextInput { MaxLength = (int)e.Number("max-length", int.MaxValue) });
            WithId(builder, e, "label", label => input.Label = label.Get<Label>());
            WithId(builder, e, "hint", hint => input.Hint = hint);
        },
        ["dropdown"] = (builder, node, e) =>
        {
            var dropdown = node.Add(new Dropdown { Row = e["row"] is { } row ? builder.Library.GetItem(row) : null });
            WithId(builder, e, "caption", caption => dropdown.Caption = caption.Get<Label>());
            WithId(builder, e, "choices", list => dropdown.List = list);
            WithId(builder, e, "rows", rows => dropdown.Rows = rows);
        },
        ["container"] = (builder, node, e) =>
        {
            var container = node.Add(new ContainerView(e["item"] is { } item ? builder.Library.GetItem(CheckFile(builder, e, item)) : null));
            WithId(builder, e, "items-in", root => container.ItemsRoot = root);
            // The sample items wait too, because ItemsRoot is itself set in a deferred step. Added
            // at once, they would come before the container knows its root.
            builder.Later(() =>
            {
                for (var i = 0; i < TestItems(builder, e); i++)
                {
                    container.AddTestItem();
                }
            });
        },
        ["list"] = MakeList,
        ["scroll"] = (builder, node, e) =>
        {
            // An area scrolls vertically unless told otherwise: "horizontal" alone turns vertical
            // scrolling off, and an area that sets both attributes scrolls both ways.
            var area = node.Add(new ScrollArea { IsHorizontal = e.Is("horizontal"), IsVertical = e.Is("vertical", !e.Is("horizontal")) });
            WithId(builder, e, "content", content => area.Content = content.Rect);
            AddScrollBar(builder, node, area, e);
        },
        ["video"] = (_, node, _) => node.Add(new VideoPlayer()),
        ["skeleton"] = (builder, node, e) =>
        {
            var skeleton = node.Add(new UiSkeleton
            {
                Data = e["data"] is { } data ? builder.Library.Stage.Skeletons.Get(data) : null,
                StartingAnimation = e["play"] ?? "", IsStartingLooped = e.Is("loop", true),
            });
            // A palette role is resolved to a plain colour once. Face.SetColor would instead add a
            // component that ties the graphic to the palette.
            if (e["color"] is { } color)
            {
                skeleton.Color = Face.ReadPlainColor(builder, e, color);
            }
        },
        ["animator"] = (builder, node, e) => node.Add(new Animator(
            StateMachine.Parse(builder.Library.Files.ReadText(e, e.Required("machine"))))),
        ["particles"] = (builder, node, e) => node.Add(new ParticleSystem(
            ParticleRecipe.Parse(builder.Library.Files.ReadText(e, e.Required("recipe"))))
        { UnitSize = 1f }),
        ["pattern"] = (builder, node, e) =>
        {
            var pattern = node.Add(new UIPattern
            {
                Pictures = [.. MarkupElement.Words(e.Required("sprites")).Select(name => builder.Picture(e, name))],
                CellSize = e.ReadPair(e["cell"] ?? "100"), Offset = e.ReadPair(e["gap"] ?? "0"),
                LineOffset = e.Number("row-shift"), CellOffset = e.Number("column-shift"),
            });
            Face.SetColor(builder, pattern, e);
        },
    };

    /// <summary>
    /// The touch check runs after the maker and for elements without one, so it also covers
    /// controls that were added to the node earlier. A picture must be on the node by now to count.
    /// A slider without a handle isn't interactable and so gets no touch area from this check.
    /// </summary>
    public static void Make(ViewBuilder builder, Node node, MarkupElement element)
    {
        if (Makers.TryGetValue(element.Name, out var make))
        {
            make(builder, node, element);
        }

        // A control without a picture still needs an area that the player can touch.
        if (node.Get<Control>() is { Interactable: true } && node.Get<Graphic>() == null)
        {
            node.Add(new TouchArea());
        }
    }

    /// <summary>Adds a component of the class that the element names.</summary>
    public static void AddComponent(ViewBuilder builder, MarkupElement element, Node node)
    {
        var name = element.Required("type");
        var type = builder.Library.Files.FindType(name) ?? throw element.Fault($"there is no component {name}");
        var isReplaced = builder.Library.IsPreview && !type.IsAssignableTo(typeof(IPreviewed));
        SetFields(builder, node.Add(isReplaced ? new StandIn(type) : builder.Library.Create(type)), type, element);
    }

    /// <summary>Sets the component's properties from the attributes that begin with a capital letter.</summary>
    public static void SetFields(ViewBuilder builder, Component component, Type type, MarkupElement element)
    {
        foreach (var (name, text) in element.Attributes)
        {
            // Attributes in lower case, such as "type", belong to the markup itself and are
            // skipped.
            if (char.IsAsciiLetterUpper(name[0]))
            {
                // Wait until the whole file is built, because a value may refer to any of its elements.
                builder.Later(() =>
                {
                    var property = type.GetProperty(name);
                    // A property that doesn't exist gives null here, which also differs from true.
                    // Unknown names and properties without the attribute therefore end in the same
                    // fault.
                    if (property?.IsDefined(typeof(AuthoredAttribute), inherit: true) != true)
                    {
                        throw element.Fault($"{type.Name} has no authored field {name}");
                    }

                    var value = new AuthoredValue(builder, element, text).Read(property.PropertyType);
                    if (!builder.Library.IsPreview || component is IPreviewed)
                    {
                        property.SetValue(component, value);
                    }
                });
            }
        }
    }

    /// <summary>
    /// Hands the node with the id in the attribute to the callback once the file is built, so the
    /// id may belong to a child that doesn't exist yet. Without the attribute, the callback never
    /// runs and the property keeps its default.
    /// </summary>
    private static void WithId(ViewBuilder builder, MarkupElement element, string attribute, Action<Node> use)
    {
        if (element[attribute] is { } id)
        {
            builder.Later(() => use(builder.Find(element, id)));
        }
    }

    private static void MakeText(ViewBuilder builder, Node node, MarkupElement element)
    {
        var style = element["font"] is { } font ? builder.Library.Files.Style.FindFont(element, font) : new TextStyle { AutoSize = true, MaxSize = 36f };
        // This comes before the single attributes below, so "max-size" and "min-size" still
        // override what the font size sets.
        if (element.Has("font-size"))
        {
            style = StyleSheet.WithSize(style, element.Number("font-size"));
        }

        // An attribute that is absent keeps the value of the font's style, or of the default style
        // if no font is named.
        style = style with
        {
            MaxSize = element.Number("max-size", style.MaxSize),
            MinSize = element.Number("min-size", Math.Min(style.MinSize, style.MaxSize)),
            Align = element.Member("align", style.Align),
            Anchor = element.Member("anchor", style.Anchor),
            IsRich = element.Is("rich", style.IsRich),
            Wraps = element.Is("wraps", style.Wraps),
        };
        // "text" wins over "phrase", and with neither the label starts empty. A backslash followed
        // by an n in the file becomes a line break.
        var label = node.Add(new Label { Style = style, Text = (element["text"] ?? element["phrase"] ?? "").Replace("\\n", "\n") });
        // The font's colour must be set before SetColor runs, so that a "color" attribute of the
        // element has the last word.
        if (element["font"] is { } named)
        {
            label.Color = builder.Library.Files.Style.ColorOf(named);
        }

        Face.SetColor(builder, label, element);
    }

    /// <summary>
    /// Buttons and toggles bounce unless the element turns it off. The target is set only if
    /// "bounce-on" names an element.
    /// </summary>
    private static void AddBounce(ViewBuilder builder, Node node, MarkupElement element)
    {
        if (element.Is("bounce", otherwise: true))
        {
            var bounce = node.Add(new ButtonAnimation { DownMinPoint = element.Number("down", 0.95f), UpMaxPoint = element.Number("up", 1.04f) });
            bounce.PressedPicture = element["pressed"] is { } pressed ? builder.Picture(element, pressed) : null;
            WithId(builder, element, "bounce-on", target => bounce.Target = target);
        }
    }

    private static void MakeSlider(ViewBuilder builder, Node node, MarkupElement element)
    {
        // Initializers run in the order written, so Value is assigned after the limits and
        // IsWhole.
        var slider = node.Add(new Slider
        {
            Min = element.Number("least"), Max = element.Number("most", 1f), IsVertical = element.Is("vertical"),
            IsWhole = element.Is("whole"), Value = element.Number("value"),

            // Without a handle, the slider only shows a value and the player can't change it.
            Interactable = element.Has("handle"),
        });
        WithId(builder, element, "bar", bar => slider.Fill = bar.Rect);
        WithId(builder, element, "handle", handle => slider.Handle = handle.Rect);
    }

    /// <summary>
    /// Sets up the scroll area and the list, and describes each child element as a kind of row with
    /// a role, a template and a length. The children don't become nodes here. A list that turns is
    /// built upright first, and callbacks then adapt it to the shape.
    /// </summary>
    private static void MakeList(ViewBuilder builder, Node node, MarkupElement element)
    {
        var (isHorizontal, turns) = (element.Is("horizontal"), element.Is("wide-horizontal"));
        if (turns && isHorizontal)
        {
            throw element.Fault("a list that turns begins upright");
        }

        // Rows must not show outside the list, so it gets a mask unless the node has one or the
        // element has a "mask" attribute.
        if (node.Get<RectMask>() == null && !element.Has("mask"))
        {
            node.Add(new RectMask());
        }

        var area = node.Add(new ScrollArea { IsHorizontal = isHorizontal, IsVertical = !isHorizontal });
        var list = node.Add(new ListView
        {
            Columns = (int)element.Number("columns", 1f), LeastColumn = element.Number("column"), Spacing = element.Number("gap"),
            Padding = ReadPadding(element, "pad"), Snaps = element.Is("snap"),
        });
        var reference = new ScrollerReference
        {
            Role = element.Member<ScrollerRole>("role"), Comment = element["comment"] ?? "", Scroller = list,
        };
        foreach (var row in element.Children)
        {
            var path = CheckFile(builder, row, row.Required("src"));
            // The row's own size comes before that of its file. For example, "120" gives a length
            // of 120, while "-" gives 0 and lets the content decide.
            var (length, fits) = row["size"] is { } own ? (own == "-" ? 0f : row.ReadNumber(own), own == "-") : LengthOf(builder, row, path, isHorizontal);
            var item = new ScrollerItemReference
            {
                Role = row.Member<ScrollerItemRole>("role"),
                Template = builder.Library.GetCell(path),
                Size = length, FitsContent = fits, FillsLine = row.Is("alone"),
            };
            reference.Items.Add(item);
            if (turns)
            {
                // The length for the wide shape comes from the row's file, even if the row has a
                // size of its own. It is read now rather than in the callback, so that a missing
                // width is reported when the list is built.
                var turned = LengthOf(builder, row, path, isHorizontal: true, isWide: true);
                builder.WithShape(isWide => (item.Size, item.FitsContent) = isWide ? turned : (length, fits));
            }
        }

        builder.View?.Scrollers.Add(reference);
        // An exported list is registered with the outer view as well. Both views hold the same
        // reference, so rows added through one belong to the other too.
        if (element.Is("export"))
        {
            builder.OuterView?.Scrollers.Add(reference);
        }

        _ = list.Area;
        if (turns)
        {
            builder.WithShape(list.Turn);
        }

        // Both paddings are kept, so that the callback can restore the upright one. This doesn't
        // depend on whether the list turns.
        if (element.Has("wide-pad"))
        {
            var (high, wide) = (list.Padding, ReadPadding(element, "wide-pad"));
            builder.WithShape(isWide => list.Padding = isWide ? wide : high);
        }

        var bar = AddScrollBar(builder, node, area, element);
        if (turns && bar != null)
        {
            // The bar was placed along the right edge for vertical scrolling and isn't placed
            // again, so it is hidden while the list is horizontal.
            builder.WithShape(isWide => bar.ActiveSelf = !isWide);
        }

        // Samples go through the kinds of row in turn: with two kinds, items 0, 1 and 2 use the
        // first, the second and the first again.
        for (var i = 0; i < TestItems(builder, element); i++)
        {
            reference.AddItem(reference.Items[i % reference.Items.Count].Role, i, null);
        }
    }

    private static Padding ReadPadding(MarkupElement element, string attribute) =>
        Placing.ToPadding(element[attribute] is { } pad ? element.ReadEdges(pad) : Vector4.Zero);

    /// <summary>
    /// Number of sample items that a list or container shows in a preview; 0 in the game, where code adds the items.
    /// </summary>
    private static int TestItems(ViewBuilder builder, MarkupElement element) =>
        builder.Library.IsPreview ? (int)element.Number("test") : 0;

    /// <summary>
    /// Adds a scrollbar if the element wants one, and returns its node. By default, only areas that scroll vertically
    /// have one, at the right edge.
    /// </summary>
    private static Node? AddScrollBar(ViewBuilder builder, Node node, ScrollArea area, MarkupElement element)
    {
        if (!element.Is("scrollbar", area.IsVertical))
        {
            return null;
        }

        var art = builder.Library.Stage.Art;
        var track = UiRect.Create("ScrollBar", node);
        (track.AnchorMin, track.AnchorMax, track.Pivot) = area.IsVertical
            ? (At.BottomRight, At.TopRight, At.Right)
            : (At.BottomLeft, At.BottomRight, At.Bottom);
        // The anchors lie apart along the bar, so -8 makes it 8 shorter than the area: 392 in an
        // area 400 high. Across the bar they coincide, so the other number is its full thickness.
        track.RelativeSize = area.IsVertical ? new Vector2(ScrollBarWidth, -8f) : new Vector2(-8f, ScrollBarWidth);
        track.Node.Add(new Image { Sprite = art.Find("ui/scroll-back") });
        var thumb = UiRect.Create("Thumb", track.Node).Stretch();
        // The thumb takes no touches itself, because the ScrollBar component sits on the track.
        thumb.Node.Add(new Image { Sprite = art.Find("ui/scroll-thumb"), IsTouchable = false });
        track.Node.Add(new ScrollBar(area, thumb));
        return track.Node;
    }

    /// <summary>Returns the path. In a preview, throws if the file doesn't exist.</summary>
    private static string CheckFile(ViewBuilder builder, MarkupElement element, string path) =>
        !builder.Library.IsPreview || builder.Library.Files.Has(path) ? path : throw element.Fault($"there is no file {path}.xml");

    /// <summary>
    /// Finds the length of a row in the direction of the list, and whether each row is as long as its content.
    /// </summary>
    private static (float Length, bool FitsContent) LengthOf(
        ViewBuilder builder, MarkupElement row, string path, bool isHorizontal, bool isWide = false)
    {
        var file = builder.Library.Files.Get(path);
        // A broken file can't state a size. A fixed length lets the list be built anyway, without
        // a second fault.
        if (file.Name == ScreenFiles.Broken)
        {
            return (200f, false);
        }

        // A size is a width followed by a height. With "600 120", a vertical list takes 120 and a
        // horizontal one 600. The wide shape falls back to "size" if the file has no "wide-size".
        var size = MarkupElement.Words((isWide ? file["wide-size"] : null) ?? file["size"] ?? "");
        if (size.Length == 2 && size[isHorizontal ? 0 : 1] == "-")
        {
            return (0f, true);
        }

        // The invariant culture keeps the point as the decimal sign on every device. A missing
        // size, a wrong count of words or text that is no number ends in the fault.
        return size.Length == 2 && float.TryParse(size[isHorizontal ? 0 : 1], System.Globalization.CultureInfo.InvariantCulture, out var length)
            ? (length, false)
            : throw row.Fault($"neither the row nor {path} says how {(isHorizontal ? "wide" : "high")} it is");
    }
}
