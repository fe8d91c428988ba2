using System.Numerics;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Platform.Sounds;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.States;
using Kesh.Client.Ui.Tweens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Skeletons;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Layout;
using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Reads the states of a view. Everything happens in written order: first the state's own attributes, then its elements,
/// and of an element each attribute after the other.
/// </summary>
internal sealed class StateMaker(ViewBuilder builder, ReferenceView view, StateReference state)
{
    public static void Add(ViewBuilder builder, ReferenceView view, MarkupElement element)
    {
        var state = new StateReference { Role = element.Member<StateRole>("role"), Comment = element["comment"] ?? "" };
        if (view.States.Exists(other => other.Role == state.Role))
        {
            throw element.Fault($"the view has the state {state.Role} already");
        }

        state.ParentRoles.AddRange(MarkupElement.Words(element["parents"] ?? "").Select(element.ReadMember<StateRole>));
        view.States.Add(state);
        var maker = new StateMaker(builder, view, state);
        foreach (var (name, text) in element.Attributes)
        {
            if (name is not ("role" or "parents" or "comment"))
            {
                maker.AddShorthand(element, name, text);
            }
        }

        foreach (var change in element.Children)
        {
            maker.AddChange(change);
        }
    }

    private void AddShorthand(MarkupElement element, string name, string text)
    {
        foreach (var word in MarkupElement.Words(text))
        {
            switch (name)
            {
                case "show" or "hide":
                    Add(new ElementDescription(builder.Find(element, word), name == "show"));
                    break;
                case "play":
                    Add(new TweenDescription(FindTweens(element, word), word));
                    break;
                case "clip":
                    Add(new ClipDescription(builder.FindClip(element, word), AnimationImpactType.StartAnimation));
                    break;
                case "stop":
                    Add(new ClipDescription(builder.FindClip(element, word), AnimationImpactType.StopAnimation));
                    break;
                case "inner":
                    if (word.Split(':') is not [var id, var role])
                    {
                        throw element.Fault($"\"{word}\" should be an id and a state: card:Active");
                    }

                    AddInner(element, id, element.ReadMember<StateRole>(role));
                    break;
            }
        }
    }

    private void AddChange(MarkupElement e)
    {
        switch (e.Name)
        {
            case "show" or "hide":
                AddShorthand(e, e.Name, e.Required("on"));
                break;
            case "inner":
                AddInner(e, e.Required("on"), e.Member<StateRole>("state"));
                break;
            case "component":
                Add(new ComponentDescription(FindComponent(e), e.Is("enabled", true)));
                break;
            case "control":
                Add(new ControlDescription(Target<Control>(e), e.Is("usable", true)));
                break;
            case "color":
                Add(new ColorDescription(Face.PaletteColorOf(builder, Target<Graphic>(e)), e.Member<ColorRole>("to")));
                break;
            case "material":
                Add(new GraphicDescription(Target<Graphic>(e), builder.Library.Files.Style.FindMaterial(e, e["to"] ?? "plain")));
                break;
            case "list":
                Add(new ScrollerPaddingDescription(Target<ListView>(e), Placing.ToPadding(e.ReadEdges(e.Required("pad")))));
                break;
            case "sound":
                AddSound(e);
                break;
            case "click-sound":
                AddClickSound<ButtonRole, ButtonSoundOverrides>(e);
                break;
            case "toggle-click-sound":
                AddClickSound<ToggleRole, ToggleSoundOverrides>(e);
                break;
            case "tween":
                Add(e.Is("stop")
                    ? new TweenDescription(e.Has("on") ? Target<BaseTweenAnimation>(e) : FindTweens(e, null), null)
                    : new TweenDescription(e.Has("on") ? Target<BaseTweenAnimation>(e) : FindTweens(e, e.Required("play")), e["play"] ?? ""));
                break;
            case "clip":
                Add(e["stop"] is { } stopped
                    ? new ClipDescription(builder.FindClip(e, stopped), AnimationImpactType.StopAnimation)
                    : new ClipDescription(builder.FindClip(e, e.Required("play")), AnimationImpactType.StartAnimation, e.Is("random")));
                break;
            case "skeleton":
                AddSkeleton(e);
                break;
            default:
                foreach (var (name, text) in e.Attributes)
                {
                    if (name != "on")
                    {
                        Add(ReadValue(e, name, text));
                    }
                }

                break;
        }
    }

    /// <summary>Elements of which each attribute is a change of its own.</summary>
    private StateDescription ReadValue(MarkupElement e, string name, string text) => e.Name switch
    {
        "rect" => ReadRect(e, name, text),
        "preferred" => new LayoutElementDescription(
            Node(e).GetOrAdd<LayoutElement>(),
            name == "width" ? LayoutElementImpactType.LayoutElementPreferredWidth : LayoutElementImpactType.LayoutElementPreferredHeight,
            e.ReadNumber(text)),
        "group" when name == "alpha" =>
            new AlphaGroupDescription(Node(e).GetOrAdd<AlphaGroup>(), AlphaGroupImpactType.SetAlpha, alpha: e.ReadNumber(text)),
        "group" => new AlphaGroupDescription(
            Node(e).GetOrAdd<AlphaGroup>(), AlphaGroupImpactType.SetInteractable, interactable: e.ReadBool(text)),
        "image" => ReadImage(e, name, text),
        "text" => ReadText(e, name, text),
        "layout" when name == "reversed" => new LayoutGroupDescription(
            Target<LineLayout>(e), LayoutGroupImpactType.SetReverseArrangement, e.ReadBool(text) ? 1 : 0),
        "layout" => new LayoutGroupDescription(Target<LineLayout>(e), LayoutGroupImpactType.BottomPadding, (int)e.ReadNumber(text)),
        "animator" => ReadAnimator(e, name, text),
        _ => throw e.Fault($"<{e.Name}> changes nothing"),
    };

    private RectDescription ReadRect(MarkupElement e, string name, string text)
    {
        var rect = Node(e).Rect;
        return name switch
        {
            "position" => Pair(RectImpactType.SetPosition),
            "size" => Pair(RectImpactType.SetSize),
            "scale" => Pair(RectImpactType.SetScale),
            "pivot" => new RectDescription(rect, RectImpactType.SetPivot, new Vector4(Placing.ReadPlace(e, text).At, 0f, 0f)),
            "anchors" => e.ReadNumbers(text) is [var left, var bottom, var right, var top]
                ? new RectDescription(rect, RectImpactType.SetAnchors, new Vector4(left, bottom, right, top))
                : throw e.Fault("anchors are four numbers: left, bottom, right, top"),
            "relayout" => new RectDescription(rect, RectImpactType.ForceRebuildLayout),
            _ => new RectDescription(rect, Enum.Parse<RectImpactType>("Set" + name, ignoreCase: true), new Vector4(e.ReadNumber(text))),
        };

        RectDescription Pair(RectImpactType impact) => new(rect, impact, new Vector4(e.ReadPair(text), 0f, 0f));
    }

    private ImageDescription ReadImage(MarkupElement e, string name, string text)
    {
        var image = Target<Image>(e);
        return name switch
        {
            "enabled" => new ImageDescription(image, ImageImpactType.SetEnabled) { ImageEnabled = e.ReadBool(text) },
            "sprite" => new ImageDescription(image, ImageImpactType.SetSprite) { ImageSetSprite = builder.Library.Stage.Art.Find(text) },
            "color" => new ImageDescription(image, ImageImpactType.SetColor) { ImageSetColor = Face.ReadPlainColor(builder, e, text) },
            _ => new ImageDescription(image, ImageImpactType.SetMaterialFloatValue)
            {
                ImageSetMaterialFloatParam = name == "fill" ? "_FillPhase" : "_Alpha", ImageSetMaterialFloatValue = e.ReadNumber(text),
            },
        };
    }

    private TextDescription ReadText(MarkupElement e, string name, string text)
    {
        var label = Target<Label>(e);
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

    /// <summary>"true" and so on name a value of the state machine; "integer" and "float" name one with its number.</summary>
    private AnimatorDescription ReadAnimator(MarkupElement e, string name, string text)
    {
        var words = MarkupElement.Words(text);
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
        return words.Length == (takesNumber ? 2 : 1)
            ? new AnimatorDescription(Target<Animator>(e), impact, words[0], takesNumber ? (int)e.ReadNumber(words[1]) : 0)
            : throw e.Fault($"{name} needs {(takesNumber ? "a name and a number" : "a name")}");
    }

    private void AddSkeleton(MarkupElement e)
    {
        var skeleton = Target<Skeleton>(e);
        if (e["data"] is { } data)
        {
            Add(new SkeletonDataDescription(skeleton, builder.Library.Stage.Skeletons.Get(data)));
        }

        if (e.Has("once") || e.Has("idle"))
        {
            Add(new SkeletonAnimationsDescription(skeleton, e["once"] ?? "", e["idle"] ?? "", e.Is("loop", true)));
        }
    }

    private void AddInner(MarkupElement e, string id, StateRole role)
    {
        var inner = builder.Find<ReferenceView>(e, id);
        if (inner == view)
        {
            throw e.Fault("a state can't put its own view into a state: name it as a parent");
        }

        Add(new InnerStateDescription(inner, role));
    }

    private void AddSound(MarkupElement e) => Add(new SoundDescription(
        e.Member<SoundEvent>("event"),
        SoundReader.ReadChain(builder, e, e["chain"] ?? ""),
        e["container"] is { } container ? new AssetLink<SoundContainerConfig>(container) : null,
        e["scope"] is { } scope ? builder.Find(e, scope) : view.Node));

    private void AddClickSound<TRole, TSounds>(MarkupElement e)
        where TRole : struct, Enum
        where TSounds : ClickSounds<TRole> => Add(new ClickSoundDescription<TRole>(
            view.Node.Get<TSounds>(), e.Member<TRole>("role"), SoundReader.ReadChain(builder, e, e.Required("chain"))));

    private TweenAnimation FindTweens(MarkupElement e, string? sequence)
    {
        var tweens = view.Node.GetOrAdd<TweenAnimation>();
        return sequence == null || tweens.Sequences.Exists(s => s.Name == sequence)
            ? tweens
            : throw e.Fault($"there is no tween \"{sequence}\" in this view");
    }

    private Component FindComponent(MarkupElement e)
    {
        var name = e.Required("type");
        foreach (var component in Node(e).Components)
        {
            if (StandIn.TypeOf(component).Name == name)
            {
                return component;
            }
        }

        throw e.Fault($"\"{e["on"]}\" has no component {name}");
    }

    private Node Node(MarkupElement e) => e["on"] is { } id ? builder.Find(e, id) : view.Node;

    private T Target<T>(MarkupElement e)
        where T : class => Node(e).Get<T>() ?? throw e.Fault($"\"{e["on"]}\" has no {typeof(T).Name}");

    private void Add(StateDescription change) => state.Description.Add(change);
}
