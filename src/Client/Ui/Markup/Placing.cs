/*
 * Turns the shared attributes of a markup element into components and rectangle values of its
 * node. Apply runs the steps in order: layout components come first, because the rectangle's size
 * depends on the layout group and content fit found on the node. Values that differ between wide
 * and other windows are set in callbacks given to the builder's WithShape, so these must replace
 * whatever the other shape has set. Malformed text ends in an error that names the element's file
 * and line.
 */
using System.Numerics;
using Kesh.Client.Ui.Layout;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Markup;

/// <summary>Reads the attributes that most elements have in common, such as position, size and layout.</summary>
internal static class Placing
{
    private static readonly Dictionary<string, Vector2> Places = new()
    {
        ["top-left"] = At.TopLeft, ["top"] = At.Top, ["top-right"] = At.TopRight,
        ["left"] = At.Left, ["center"] = At.Center, ["right"] = At.Right,
        ["bottom-left"] = At.BottomLeft, ["bottom"] = At.Bottom, ["bottom-right"] = At.BottomRight,
    };

    public static void Apply(ViewBuilder builder, Node node, MarkupElement element)
    {
        // Must come before SetRect, which looks for the ContentFit and LayoutGroup that are added
        // here.
        AddLayout(builder, node, element);
        // One of these three is enough to make the whole rectangle depend on the shape. Otherwise
        // it is set once, here.
        if (element.Has("wide-at") || element.Has("wide-size") || element.Has("wide-stretch"))
        {
            builder.WithShape(isWide => SetRect(node, element, isWide));
        }
        else
        {
            SetRect(node, element, isWide: false);
            // A layout group inside another one, with no place or size of its own, gets its size
            // from its content.
            if (builder.OuterLayout is { } outer && node.Get<LayoutGroup>() != null && !element.Has("at") && !element.Has("size") &&
                !element.Has("stretch") && !element.Has("anchors"))
            {
                FitInLayout(node, MarkupElement.Words(outer));
            }
        }

        if (element["wide-scale"] is { } wideScale)
        {
            // Parse both scales outside the callback, so that a mistake is reported now and not
            // when the shape is applied. Without "scale", the other shape uses 1 for both axes.
            var (high, wide) = (element.ReadPair(element["scale"] ?? "1"), element.ReadPair(wideScale));
            builder.WithShape(isWide => node.LocalScale = isWide ? wide : high);
        }
        else if (element["scale"] is { } scale)
        {
            node.LocalScale = element.ReadPair(scale);
        }

        node.LocalRotation = element.Number("rotation");
        if (element.Has("alpha"))
        {
            node.GetOrAdd<AlphaGroup>().Alpha = element.Number("alpha");
        }

        if (!element.Is("usable", otherwise: true))
        {
            // Disable a control itself, so that it also looks disabled. For any other element, disable everything
            // inside it.
            if (node.Get<Control>() is { } control)
            {
                control.Interactable = false;
            }
            else
            {
                node.GetOrAdd<AlphaGroup>().Interactable = false;
            }
        }

        AddExtras(builder, node, element);
        // An element with active="false" stays off: "wide" is then ignored, as its callback would
        // switch the node on again in one of the shapes.
        if (!element.Is("active", otherwise: true))
        {
            node.ActiveSelf = false;
        }
        else if (element.Has("wide"))
        {
            // With wide="true" the node is active only in wide windows, with wide="false" only in
            // the others.
            builder.WithShape(isWide => node.ActiveSelf = isWide == element.Is("wide"));
        }
    }

    /// <summary>
    /// Reads a point of a rectangle and an optional offset from that point, as in "top-left 20 -10". The point is a
    /// name such as "top-left", or two fractions of the rectangle's size.
    /// </summary>
    internal static (Vector2 At, Vector2 Offset) ReadPlace(MarkupElement element, string text)
    {
        var words = MarkupElement.Words(text);
        // Index of the first word after the point: 1 after a name, 2 after two fractions. So
        // "top-left 20 -10" leaves 3 - 1 = 2 words for the offset, and "0.5 1" leaves none.
        var rest = 1;
        if (words.Length == 0 || !Places.TryGetValue(words[0], out var at))
        {
            // A first word that starts with a letter is taken for an unknown name, so that the
            // error lists the names instead of complaining about a number. The length is tested
            // first because the text may be empty.
            if (words.Length < 2 || char.IsAsciiLetter(words[0][0]))
            {
                throw element.Fault($"\"{text}\" begins with none of {string.Join(", ", Places.Keys)}, nor with two numbers");
            }

            (at, rest) = (new Vector2(element.ReadNumber(words[0]), element.ReadNumber(words[1])), 2);
        }

        var offset = (words.Length - rest) switch
        {
            0 => Vector2.Zero,
            2 => new Vector2(element.ReadNumber(words[rest]), element.ReadNumber(words[rest + 1])),
            _ => throw element.Fault($"\"{text}\" should end with two numbers or none"),
        };
        return (at, offset);
    }

    /// <summary>
    /// Makes a layout group as large as its content, except for a width or height that the surrounding layout group
    /// controls.
    /// </summary>
    private static void FitInLayout(Node node, string[] outer)
    {
        // Here the outer group controls both lengths, which leaves nothing to fit.
        if (outer is ["grid", ..] || outer.Contains("control"))
        {
            return;
        }

        var fit = node.GetOrAdd<ContentFit>();
        // Only switches fitting on, so a "fit" attribute read earlier keeps its effect. If the
        // outer words contain "control-width" alone, just the height is fitted.
        fit.Width |= !outer.Contains("control-width");
        fit.Height |= !outer.Contains("control-height");
    }

    /// <param name="isWide">Whether to use the values for wide windows, if the element has them.</param>
    private static void SetRect(Node node, MarkupElement element, bool isWide)
    {
        var rect = node.Rect!;
        var (at, size, stretch) = (element["at"], element["size"], element["stretch"]);
        if (isWide)
        {
            // A stretch takes precedence over place and size below. So "wide-at" or "wide-size"
            // must drop the ordinary stretch, or they would have no effect. Place and size fall
            // back to the ordinary values one by one.
            stretch = element["wide-stretch"] ?? (element.Has("wide-at") || element.Has("wide-size") ? null : stretch);
            (at, size) = (element["wide-at"] ?? at, element["wide-size"] ?? size);
        }

        // Forget what only the window's other shape sets.
        (rect.Wish, rect.IsWishFirm, rect.Pivot) = (new Vector2(float.NaN), false, At.Center);
        if (stretch != null)
        {
            var edges = element.ReadEdges(stretch);
            // ReadEdges returns left, top, right, bottom, but the order here is left, bottom,
            // right, top: "1 2 3 4" is passed as 1, 4, 3, 2.
            rect.Stretch(edges.X, edges.W, edges.Z, edges.Y);
        }
        else if (at != null || size != null || element.Has("anchors"))
        {
            var (place, offset) = ReadPlace(element, at ?? "center");
            var (share, length) = size != null ? ReadSize(node, element, size) : NaturalSize(node, element);
            // The anchors span the given share of the parent, divided around the place. With place
            // 0.5 and share 0.5 they run from 0.25 to 0.75, with place 0 from 0 to 0.5. A share of
            // 0 puts both anchors on the place itself.
            rect.Place(place, length, offset);
            (rect.AnchorMin, rect.AnchorMax) = (place * (Vector2.One - share), place + ((Vector2.One - place) * share));
            // A natural size is no wish, so the wish stays NaN in that case.
            if (size != null)
            {
                SetWish(node, element, share, length);
            }
        }
        else
        {
            rect.Stretch();
        }

        // Comes after the steps above, because explicit anchors replace the ones derived from
        // place and size. Their order differs from that of "stretch".
        if (element.Numbers("anchors") is { } anchors)
        {
            (rect.AnchorMin, rect.AnchorMax) = anchors is [var left, var bottom, var right, var top]
                ? (new Vector2(left, bottom), new Vector2(right, top))
                : throw element.Fault("anchors are four numbers: left, bottom, right, top");
        }

        // Uses only the point; an offset after it is parsed but has no effect.
        if (element["pivot"] is { } pivot)
        {
            rect.Pivot = ReadPlace(element, pivot).At;
        }
    }

    /// <summary>
    /// Sets the size that a surrounding layout group should give to the element. Skips texts, and lengths that depend
    /// on the content or the parent.
    /// </summary>
    private static void SetWish(Node node, MarkupElement element, Vector2 share, Vector2 size)
    {
        if (element.Name == "text")
        {
            return;
        }

        var fit = node.Get<ContentFit>();
        // NaN stands for no wish. A size of "200 *" has the shares 0 and 1, so it gives a wish of
        // 200 for the width and none for the height.
        node.Rect!.Wish = new Vector2(
            share.X == 0f && fit?.Width != true ? size.X : float.NaN, share.Y == 0f && fit?.Height != true ? size.Y : float.NaN);
        node.Rect.IsWishFirm = element.Name == "image";
    }

    /// <summary>
    /// Reads a width and a height. Each is a number, "-" for the length of the content, or a share of the parent's
    /// length: "*" is all of it, "50%" is half of it, and "*-40" is all of it minus 40.
    /// </summary>
    private static (Vector2 Share, Vector2 Size) ReadSize(Node node, MarkupElement element, string text)
    {
        var words = MarkupElement.Words(text);
        if (words.Length != 2)
        {
            throw element.Fault($"\"{text}\" should be a width and a height");
        }

        // An existing ContentFit is updated even without a hyphen, because the other shape may
        // have set it. After "- 50", a size of "100 50" switches the fitted width off again,
        // unless "fit" asks for it.
        if (words.Contains("-") || node.Get<ContentFit>() != null)
        {
            var (fit, said) = (node.GetOrAdd<ContentFit>(), element["fit"] ?? "");
            (fit.Width, fit.Height) = (words[0] == "-" || said.Contains("width"), words[1] == "-" || said.Contains("height"));
        }

        var (width, height) = (ReadLength(element, words[0]), ReadLength(element, words[1]));
        return (new Vector2(width.Share, height.Share), new Vector2(width.Length, height.Length));
    }

    /// <summary>
    /// Splits a length at its "*" or "%". "120" gives share 0 and length 120, "*-40" gives 1 and
    /// -40, and "50%-10" gives 0.5 and -10. A hyphen alone gives zero for both, since ContentFit
    /// handles that length.
    /// </summary>
    private static (float Share, float Length) ReadLength(MarkupElement element, string text)
    {
        if (text == "-")
        {
            return default;
        }

        var end = text.IndexOfAny(['*', '%']);
        if (end < 0)
        {
            return (0f, element.ReadNumber(text));
        }

        var share = text[end] == '*' ? 1f : element.ReadNumber(text.AsSpan(0, end)) / 100f;
        return (share, end + 1 < text.Length ? element.ReadNumber(text.AsSpan(end + 1)) : 0f);
    }

    /// <summary>
    /// Finds a size for an element that has a place or anchors but no "size". The first match
    /// counts: the sprite's size, a line of text, the content of a layout group, or zero if anchors
    /// are given.
    /// </summary>
    private static (Vector2 Share, Vector2 Size) NaturalSize(Node node, MarkupElement element)
    {
        if (node.Get<Image>()?.Sprite is { } sprite)
        {
            return (Vector2.Zero, sprite.Size);
        }

        if (node.Get<Label>() is { } label)
        {
            // The label takes the parent's whole width, and its height follows from the font size:
            // 20 gives 28.
            return (Vector2.UnitX, new Vector2(0f, label.Style.Size * 1.4f));
        }

        if (node.Get<LayoutGroup>() != null)
        {
            node.GetOrAdd<ContentFit>().Width = true;
            node.GetOrAdd<ContentFit>().Height = true;
            return default;
        }

        return element.Has("anchors") ? default : throw element.Fault($"<{element.Name}> needs a size");
    }

    private static void AddLayout(ViewBuilder builder, Node node, MarkupElement element)
    {
        // Stays null if the element has only "wide-layout". Then no layout is enabled when the
        // window isn't wide.
        var group = element["layout"] is { } layout ? LayoutReader.Add(node, element, layout) : null;
        if (element["wide-layout"] is { } wide)
        {
            var other = LayoutReader.Add(node, element, wide);
            builder.WithShape(isWide =>
            {
                // Disable both layouts before one is enabled, because disabling a layout also ends the effect of the
                // other one.
                group?.Enabled = false;
                other.Enabled = false;

                // The children may still have sizes from the old layout, which the new one might not change.
                other.Release();
                (isWide ? other : group)?.Enabled = true;
            });
        }

        foreach (var word in MarkupElement.Words(element["fit"] ?? ""))
        {
            // Each word sets one direction and keeps the other, so "width height" sets both.
            var fit = node.GetOrAdd<ContentFit>();
            (fit.Width, fit.Height) = word switch
            {
                "width" => (true, fit.Height),
                "height" => (fit.Width, true),
                _ => throw element.Fault($"fit is width, height or both, not {word}"),
            };
        }

        if (element.Has("preferred") || element.Has("min") || element.Has("max") || element.Has("flex") || element.Has("ignore-layout"))
        {
            var (preferred, min, flex) = (ReadWish(element, "preferred"), ReadWish(element, "min"), ReadWish(element, "flex"));
            var max = ReadWish(element, "max");
            node.Add(new LayoutElement
            {
                MaxWidth = max.X, MaxHeight = max.Y,
                PreferredWidth = preferred.X, PreferredHeight = preferred.Y, MinWidth = min.X, MinHeight = min.Y,
                FlexibleWidth = flex.X, FlexibleHeight = flex.Y, IsIgnored = element.Is("ignore-layout"),
            });
        }
    }

    /// <summary>Reads two numbers. A hyphen leaves a value unset, which is null in the result.</summary>
    private static (float? X, float? Y) ReadWish(MarkupElement element, string attribute)
    {
        // A missing attribute counts as "- -", so one LayoutElement can hold any mix of these
        // limits.
        if (element[attribute] is not { } text)
        {
            return default;
        }

        return MarkupElement.Words(text) is [var x, var y]
            ? (x == "-" ? null : element.ReadNumber(x), y == "-" ? null : element.ReadNumber(y))
            : throw element.Fault($"{attribute} is two numbers; a hyphen leaves one open");
    }

    private static void AddExtras(ViewBuilder builder, Node node, MarkupElement element)
    {
        if (element["mask"] is { } mask and not "false")
        {
            var edges = mask == "true" ? Vector4.Zero : element.ReadEdges(mask);
            // Reordered to left, bottom, right, top, as for Stretch.
            node.Add(new RectMask { Insets = new Vector4(edges.X, edges.W, edges.Z, edges.Y) });
        }

        if (element.Has("order"))
        {
            // The cast cuts off a fraction, so 2.7 becomes 2.
            node.Add(new Canvas { Order = (int)element.Number("order") });
        }

        if (element.Is("safe"))
        {
            node.Add(new SafeArea());
        }

        if ((element["readable"] ?? element["wide-readable"]) is { } needed)
        {
            // If both attributes are present, "readable" wins and applies to every shape. With
            // "wide-readable" alone, OnlyWide is set.
            var readable = node.Add(new Readable { Grows = element.Is("grows", otherwise: true), OnlyWide = !element.Has("readable") });
            if (needed.StartsWith('#'))
            {
                // The lookup is put off with Later, since the element named after "#" may not have
                // been built yet.
                builder.Later(() => readable.Box = builder.Find(element, needed[1..]).Rect);
            }
            else
            {
                readable.Least = element.ReadPair(needed);
            }
        }

        if (element["touch"] is { } touch)
        {
            // A graphic has its own switch for touches. Any other node gets a TouchArea for "true"
            // and nothing for "false".
            if (node.Get<Graphic>() is { } graphic)
            {
                graphic.IsTouchable = element.ReadBool(touch);
            }
            else if (element.ReadBool(touch))
            {
                node.Add(new TouchArea());
            }
        }

        if (element["border"] is { } border)
        {
            node.Add(ContentBorderConstraint.Read(element, border));
        }

        if (element["inset"] is { } inset)
        {
            node.Add(new ContentSizePadding { Padding = ToPadding(element.ReadEdges(inset)) });
        }

        if (element["fast-mask"] is { } band)
        {
            // The first number is for the top and the second for the bottom; a single number is
            // used for both.
            var edges = element.ReadPair(band);
            node.Add(new FastCanvasMask { TopBorder = edges.X, BottomBorder = edges.Y });
        }
    }

    /// <summary>
    /// Takes edges in the order of ReadEdges and passes them on as left, right, top, bottom: "1 2 3
    /// 4" becomes 1, 3, 2, 4.
    /// </summary>
    internal static Padding ToPadding(Vector4 edges) => new(edges.X, edges.Z, edges.Y, edges.W);
}
