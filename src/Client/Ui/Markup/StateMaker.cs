/*
 * Turns a state element of a view's file into a StateReference with an ordered list of changes.
 * The static Add checks the role, registers the state in the view and creates a maker for it,
 * which reads the attributes through AddShorthand and the child elements through AddChange. Both
 * end in the private Add, which appends to the state's Description, so the order of calls is the
 * order of the changes. Nothing is applied to the nodes here; the descriptions only hold the
 * targets and values. The elements and tweens that a state names are looked up while it is read,
 * so they must exist by then.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.Ui.States;
using Kesh.Client.Ui.Tweens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Skeletons;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Ui.Lists;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Reads the states of a view from its file. The changes of a state are applied in the order of the file: first the
/// state's own attributes, then the elements inside it.
/// </summary>
internal sealed class StateMaker(ViewBuilder builder, ReferenceView view, StateReference state)
{
    /// <summary>
    /// Finds the targets of changes and reads their values. A maker serves one state, so each state
    /// has its own instance.
    /// </summary>
    private readonly ValueChanges _changes = new(builder, view);

    public static void Add(ViewBuilder builder, ReferenceView view, MarkupElement element)
    {
        var state = new StateReference { Role = element.Member<StateRole>("role"), Comment = element["comment"] ?? "" };
        // A role identifies a state within its view, so a second state with the same role is a
        // fault and isn't merged into the first.
        if (view.States.Exists(other => other.Role == state.Role))
        {
            throw element.Fault($"the view has the state {state.Role} already");
        }

        // Parents are kept as roles and aren't looked up in view.States, so a state can name a
        // parent that comes later in the file.
        state.ParentRoles.AddRange(MarkupElement.Words(element["parents"] ?? "").Select(element.ReadMember<StateRole>));
        view.States.Add(state);
        var maker = new StateMaker(builder, view, state);
        foreach (var (name, text) in element.Attributes)
        {
            // These three are already read above and describe the state itself; the others stand
            // for changes.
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
        // Each word makes its own change: show="title icon" adds two descriptions, title first.
        // AddChange sends "show" and "hide" elements here too, with their "on" attribute as the
        // text.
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
                    // "card:Active" gives the id card and the role Active. A word without a colon,
                    // or with more than one, is a fault.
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
                // The fallback is true, so a "component" element without "enabled" turns the
                // component on. "usable" of a "control" works the same way.
                Add(new ComponentDescription(FindComponent(e), e.Is("enabled", true)));
                break;
            case "control":
                Add(new ControlDescription(_changes.Target<Control>(e), e.Is("usable", true)));
                break;
            case "color":
                Add(new ColorDescription(Face.PaletteColorOf(builder, _changes.Target<Graphic>(e)), e.Member<ColorRole>("to")));
                break;
            case "material":
                Add(new GraphicDescription(_changes.Target<Graphic>(e), builder.Library.Files.Style.FindMaterial(e, e["to"] ?? "plain")));
                break;
            case "list":
                Add(new ScrollerPaddingDescription(_changes.Target<ListView>(e), Placing.ToPadding(e.ReadEdges(e.Required("pad")))));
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
                // With "on", the tween is the one on that element, and the sequence name isn't
                // checked. Without it, the view's own TweenAnimation is used, and a sequence to
                // play must exist there. The last argument tells the cases apart: null when
                // stopping, and a string, possibly empty, when playing.
                Add(e.Is("stop")
                    ? new TweenDescription(e.Has("on") ? _changes.Target<BaseTweenAnimation>(e) : FindTweens(e, null), null)
                    : new TweenDescription(e.Has("on") ? _changes.Target<BaseTweenAnimation>(e) : FindTweens(e, e.Required("play")), e["play"] ?? ""));
                break;
            case "clip":
                // Unlike in a "tween", where "stop" is a flag, here it holds the name of the clip
                // to stop. It wins over "play", and "random" counts only for playing.
                Add(e["stop"] is { } stopped
                    ? new ClipDescription(builder.FindClip(e, stopped), AnimationImpactType.StopAnimation)
                    : new ClipDescription(builder.FindClip(e, e.Required("play")), AnimationImpactType.StartAnimation, e.Is("random")));
                break;
            case "skeleton":
                AddSkeleton(e);
                break;
            default:
                // Any other element is a set of values for its target: each attribute adds one
                // change, in the order of the file. "on" only names the target, so it adds none.
                foreach (var (name, text) in e.Attributes)
                {
                    if (name.StartsWith("wide-", StringComparison.Ordinal))
                    {
                        // Values for wide windows are read together with the normal value, so only check that there is
                        // a normal value. It applies again when the window is no longer wide.
                        _ = e.Required(name["wide-".Length..]);
                    }
                    else if (name != "on")
                    {
                        Add(_changes.ReadValue(e, name, text));
                    }
                }

                break;
        }
    }

    private void AddSkeleton(MarkupElement e)
    {
        var skeleton = _changes.Target<Skeleton>(e);
        // The data goes before the animations, because changes apply in this order and the
        // animations should play on the new data. Without "data", the skeleton keeps what it has.
        if (e["data"] is { } data)
        {
            Add(new SkeletonDataDescription(skeleton, builder.Library.Stage.Skeletons.Get(data)));
        }

        // One of the two is enough; the other is then passed as an empty name. "loop" is true
        // unless the file says otherwise.
        if (e.Has("once") || e.Has("idle"))
        {
            Add(new SkeletonAnimationsDescription(skeleton, e["once"] ?? "", e["idle"] ?? "", e.Is("loop", true)));
        }
    }

    private void AddInner(MarkupElement e, string id, StateRole role)
    {
        var inner = builder.Find<ReferenceView>(e, id);
        // Ids can also lead to the view that owns this state, and its states are combined through
        // "parents" instead.
        if (inner == view)
        {
            throw e.Fault("a state can't put its own view into a state: name it as a parent");
        }

        Add(new InnerStateDescription(inner, role));
    }

    /// <summary>
    /// Only "event" is required. Without "container" the link is null, and without "scope" the
    /// sound belongs to the view's own node.
    /// </summary>
    private void AddSound(MarkupElement e) => Add(new SoundDescription(
        e.Member<SoundEvent>("event"),
        SoundReader.ReadChain(builder, e, e["chain"] ?? ""),
        e["container"] is { } container ? new AssetLink<SoundContainerConfig>(container) : null,
        e["scope"] is { } scope ? builder.Find(e, scope) : view.Node));

    /// <summary>
    /// The constraint ties the component to the enum of its roles, so ButtonRole can't be paired
    /// with ToggleSoundOverrides. The component is taken from the view's node, and unlike in
    /// AddSound, the chain is required.
    /// </summary>
    private void AddClickSound<TRole, TSounds>(MarkupElement e)
        where TRole : struct, Enum
        where TSounds : ClickSounds<TRole> => Add(new ClickSoundDescription<TRole>(
            view.Node.Get<TSounds>(), e.Member<TRole>("role"), SoundReader.ReadChain(builder, e, e.Required("chain"))));

    /// <summary>
    /// Returns the view's TweenAnimation, adding one if needed. A null sequence skips the check, as
    /// for stopping. A named one must already be in Sequences, so the view's tweens have to be read
    /// before its states.
    /// </summary>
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
        foreach (var component in _changes.NodeOf(e).Components)
        {
            // StandIn.TypeOf gives the replaced class in a preview, so the same file works there
            // and in the game. The name must equal the class's own name, without namespace; a base
            // class doesn't match. The first match is taken.
            if (StandIn.TypeOf(component).Name == name)
            {
                return component;
            }
        }

        throw e.Fault($"\"{e["on"]}\" has no component {name}");
    }

    /// <summary>
    /// Each change passes through here, and appending keeps the order in which they were read.
    /// </summary>
    private void Add(StateDescription change) => state.Description.Add(change);
}
