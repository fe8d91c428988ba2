/*
 * Turns one attribute of a state's element into a description of one change to one component.
 * ReadValue chooses by the element's name, and the methods below it choose by the attribute's
 * name. Several of these choices end in a case that takes whatever name is left, so a new
 * attribute needs its own case above that one. Nodes are looked up while reading, not when the
 * state is applied, so their ids must be registered by then.
 */
using System.Numerics;
using Kesh.Client.Ui.States;
using Kesh.Client.Ui.Views;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Reads a state's elements whose attributes each change one value. Such elements are "rect" and "image", for example.
/// </summary>
internal sealed class ValueChanges(ViewBuilder builder, ReferenceView view)
{
    /// <summary>The node that the "on" attribute names, or the view's node if there is no such attribute.</summary>
    public Node NodeOf(MarkupElement e) => e["on"] is { } id ? builder.Find(e, id) : view.Node;

    /// <summary>
    /// The component must already be on the node. Nothing is added here, unlike with GetOrAdd,
    /// which ReadValue uses for "preferred" and "group".
    /// </summary>
    public T Target<T>(MarkupElement e)
        where T : class => NodeOf(e).Get<T>() ?? throw e.Fault($"\"{e["on"]}\" has no {typeof(T).Name}");

    /// <summary>
    /// The cases with a condition must stay above the plain ones of the same element: a "group"
    /// attribute other than "alpha" is read as interactable, and a "layout" attribute other than
    /// "reversed" as bottom padding. The layout description takes an integer, so "reversed" becomes
    /// 1 or 0, and a padding of 7.9 is cut to 7.
    /// </summary>
    public StateDescription ReadValue(MarkupElement e, string name, string text) => e.Name switch
    {
        "rect" => ReadRect(e, name, text),
        "preferred" => new LayoutElementDescription(
            NodeOf(e).GetOrAdd<LayoutElement>(),
            name == "width" ? LayoutElementImpactType.LayoutElementPreferredWidth : LayoutElementImpactType.LayoutElementPreferredHeight,
            e.ReadNumber(text)),
        "group" when name == "alpha" =>
            new AlphaGroupDescription(NodeOf(e).GetOrAdd<AlphaGroup>(), AlphaGroupImpactType.SetAlpha, alpha: e.ReadNumber(text)),
        "group" => new AlphaGroupDescription(
            NodeOf(e).GetOrAdd<AlphaGroup>(), AlphaGroupImpactType.SetInteractable, interactable: e.ReadBool(text)),
        "image" => ReadImage(e, name, text),
        "text" => ReadText(e, name, text),
        "layout" when name == "reversed" => new LayoutGroupDescription(
            Target<LineLayout>(e), LayoutGroupImpactType.SetReverseArrangement, e.ReadBool(text) ? 1 : 0),
        "layout" => new LayoutGroupDescription(Target<LineLayout>(e), LayoutGroupImpactType.BottomPadding, (int)e.ReadNumber(text)),
        "animator" => ReadAnimator(e, name, text),
        _ => throw e.Fault($"<{e.Name}> changes nothing"),
    };

    /// <summary>
    /// Reads a change of a rectangle's position, size or similar. If the element has a second value for wide windows,
    /// reads that, too.
    /// </summary>
    private RectDescription ReadRect(MarkupElement e, string name, string text)
    {
        // ViewBuilder adds the UiRect in Fill, before it goes on to the element's children, and
        // runs the actions for states only after the whole tree is built.
        var rect = NodeOf(e).Rect!;
        // The name must come without the prefix: "position" looks for "wide-position" on the same
        // element. ReadMeasure itself knows no names with "wide-".
        if (e["wide-" + name] is not { } wide)
        {
            return ReadMeasure(e, rect, name, text, wide: null);
        }

        // One ShapedRect serves all wide values of a rectangle. Without this check, each further
        // one would add another component and register another Arrange with the window's shape.
        if (rect.Node.Get<ShapedRect>() == null)
        {
            builder.WithShape(rect.Node.Add(new ShapedRect()).Arrange);
        }

        // The inner call reads the wide value under the same name, so both descriptions have the
        // same impact. A position of 10, 20 with a wide position of 30, 20 gives (10, 20, 0, 0),
        // whose Wide holds (30, 20, 0, 0) and has no Wide of its own.
        return ReadMeasure(e, rect, name, text, ReadMeasure(e, rect, name, wide, wide: null));
    }

    private static RectDescription ReadMeasure(MarkupElement e, UiRect rect, string name, string text, RectDescription? wide)
    {
        // The last case finds the impact by name, ignoring case, so the attribute must be spelled
        // like a RectImpactType member without its "Set"; otherwise Enum.Parse throws. Its number
        // fills all four components: 5 becomes (5, 5, 5, 5). "relayout" ignores its text and
        // passes zeros.
        return name switch
        {
            "position" => Pair(RectImpactType.SetPosition),
            "size" => Pair(RectImpactType.SetSize),
            "scale" => Pair(RectImpactType.SetScale),
            "pivot" => Make(RectImpactType.SetPivot, new Vector4(Placing.ReadPlace(e, text).At, 0f, 0f)),
            "anchors" => e.ReadNumbers(text) is [var left, var bottom, var right, var top]
                ? Make(RectImpactType.SetAnchors, new Vector4(left, bottom, right, top))
                : throw e.Fault("anchors are four numbers: left, bottom, right, top"),
            "relayout" => Make(RectImpactType.ForceRebuildLayout, default),
            _ => Make(Enum.Parse<RectImpactType>("Set" + name, ignoreCase: true), new Vector4(e.ReadNumber(text))),
        };

        RectDescription Pair(RectImpactType impact) => Make(impact, new Vector4(e.ReadPair(text), 0f, 0f));

        RectDescription Make(RectImpactType impact, Vector4 value) => new(rect, impact, value) { Wide = wide };
    }

    private ImageDescription ReadImage(MarkupElement e, string name, string text)
    {
        var image = Target<Image>(e);
        // The last case sets a number in the image's material: "phase" goes to "_FillPhase", and
        // any other name that gets here goes to "_Alpha".
        return name switch
        {
            "enabled" => new ImageDescription(image, ImageImpactType.SetEnabled) { ImageEnabled = e.ReadBool(text) },
            "sprite" => new ImageDescription(image, ImageImpactType.SetSprite) { ImageSetSprite = builder.Picture(e, text) },
            "color" => new ImageDescription(image, ImageImpactType.SetColor) { ImageSetColor = Face.ReadPlainColor(builder, e, text) },
            _ => new ImageDescription(image, ImageImpactType.SetMaterialFloatValue)
            {
                ImageSetMaterialFloatParam = name == "phase" ? "_FillPhase" : "_Alpha", ImageSetMaterialFloatValue = e.ReadNumber(text),
            },
        };
    }

    private TextDescription ReadText(MarkupElement e, string name, string text)
    {
        var label = Target<Label>(e);
        // "size" and "max-size" store their number in the same property, and only the impact tells
        // them apart. "phrase" keeps the code itself and looks up no text here. Any name without a
        // case is read as a font.
        return name switch
        {
            "color" => new TextDescription(label, RichTextImpactType.SetColor) { RichTextColor = Face.ReadPlainColor(builder, e, text) },
            "phrase" => new TextDescription(label, RichTextImpactType.SetPhrase) { RichTextPhraseCode = text },
            "size" => new TextDescription(label, RichTextImpactType.SetFontSize) { RichTextFontSize = e.ReadNumber(text) },
            "max-size" => new TextDescription(label, RichTextImpactType.SetMaxFontSize) { RichTextFontSize = e.ReadNumber(text) },
            "align" => new TextDescription(label, RichTextImpactType.SetHorizontalAlignment)
            {
                RichTextHorizontalAlignment = e.ReadMember<Engine.Text.TextAlign>(text),
            },
            _ => new TextDescription(label, RichTextImpactType.SetFont) { RichTextFont = builder.Library.Files.Style.FindFont(e, text).Font },
        };
    }

    /// <summary>
    /// Reads a change of an animator's parameter. The text is the parameter's name. For "integer" and "float", its new
    /// number follows after a space.
    /// </summary>
    private AnimatorDescription ReadAnimator(MarkupElement e, string name, string text)
    {
        var words = MarkupElement.Words(text);
        // The attribute's name says what to do, and its text says to which parameter: "true" with
        // the text "open" sets the parameter "open" to true.
        var impact = name switch
        {
            "true" => AnimatorImpactType.SetBoolTrue,
            "false" => AnimatorImpactType.SetBoolFalse,
            "trigger" => AnimatorImpactType.SetTrigger,
            "reset" => AnimatorImpactType.ResetTrigger,
            "integer" => AnimatorImpactType.SetInteger,
            _ => AnimatorImpactType.SetFloat,
        };
        var takesNumber = impact is AnimatorImpactType.SetInteger or AnimatorImpactType.SetFloat;
        // The number of words must match exactly, and it is checked before the animator is looked
        // up. "integer" with "level 3" gives the parameter "level" and the value 3, while
        // "trigger" with the same text is an error. Impacts that take no number pass 0.
        return words.Length == (takesNumber ? 2 : 1)
            ? new AnimatorDescription(Target<Animator>(e), impact, words[0], takesNumber ? (int)e.ReadNumber(words[1]) : 0)
            : throw e.Fault($"{name} needs {(takesNumber ? "a name and a number" : "a name")}");
    }
}
