/*
 * Lets a view's state switch nodes, components and controls on or off, move an inner view to
 * another state, and set parameters of a state machine. Each description keeps its target and the
 * wanted value from construction on, and Apply writes that value without looking at the present
 * one. Because an inner view can have such descriptions itself, one change of state can spread
 * down through nested views.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Controls;
using static Kesh.Client.Ui.States.StateDescriptionTargetType;

namespace Kesh.Client.Ui.States;

/// <summary>Shows or hides a node.</summary>
public sealed class ElementDescription(Node? element, bool isActive) : StateDescription<Node>(element)
{
    public override StateDescriptionTargetType Type => Element;

    protected override void Apply(Node target, ReferenceView view) => target.ActiveSelf = isActive;

    protected override string Describe() => $"{Name} {(isActive ? "enable" : "disable")}";
}

/// <summary>Enables or disables a component.</summary>
public sealed class ComponentDescription(Component? component, bool isEnabled) : StateDescription<Component>(component)
{
    /// <summary>
    /// Written in full because Component alone is also the name of the component class; the same
    /// goes for Animator below.
    /// </summary>
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Component;

    protected override void Apply(Component target, ReferenceView view) => target.Enabled = isEnabled;

    /// <summary>
    /// Needs a target, since the text names its runtime type, which may be more specific than
    /// Component.
    /// </summary>
    protected override string Describe() =>
        $"{Name} component {Target!.GetType().Name} {(isEnabled ? "enable" : "disable")}";
}

/// <summary>Enables or disables a control.</summary>
public sealed class ControlDescription(Control? control, bool interactable) : StateDescription<Control>(control)
{
    /// <summary>
    /// Depends on the target that was given: a TextInput reports RichTextInput, while every other
    /// control, and a missing one, reports Button.
    /// </summary>
    public override StateDescriptionTargetType Type => Target is TextInput ? RichTextInput : StateDescriptionTargetType.Button;

    protected override void Apply(Control target, ReferenceView view) => target.Interactable = interactable;

    protected override string Describe() =>
        $"{Name} set {(Target is TextInput ? "interactible" : "intaractible")} {interactable}";
}

/// <summary>Changes the state of an inner view.</summary>
public sealed class InnerStateDescription(ReferenceView? inner, StateRole role) : StateDescription<ReferenceView>(inner)
{
    public override StateDescriptionTargetType Type => State;

    /// <summary>
    /// The role is set on the inner view; the view that is passed in isn't used. This is a change
    /// of state within another one, so it may start a new search in NodesSearcher and refill the
    /// list that all searches share.
    /// </summary>
    protected override void Apply(ReferenceView target, ReferenceView view) => target.SetState(role);

    protected override string Describe() => $"{Name} set state {role}";
}

public enum AnimatorImpactType { SetBoolTrue, SetBoolFalse, SetTrigger, ResetTrigger, SetInteger, SetFloat }

/// <summary>Sets a value of a state machine. Numbers must be integers.</summary>
public sealed class AnimatorDescription(Animator? animator, AnimatorImpactType impact, string parameter, int value = 0)
    : StateDescription<Animator>(animator)
{
    public override StateDescriptionTargetType Type => StateDescriptionTargetType.Animator;

    /// <summary>
    /// The parameter's name is passed on as it is. Only SetInteger and SetFloat read the value; for
    /// the other impacts it keeps its default of 0 unless given, and has no effect.
    /// </summary>
    protected override void Apply(Animator target, ReferenceView view)
    {
        switch (impact)
        {
            case AnimatorImpactType.SetBoolTrue:
            case AnimatorImpactType.SetBoolFalse:
                // Both impacts share this call: the comparison yields true for SetBoolTrue and
                // false for SetBoolFalse.
                target.SetBool(parameter, impact == AnimatorImpactType.SetBoolTrue);
                break;
            case AnimatorImpactType.SetTrigger:
                target.SetTrigger(parameter);
                break;
            case AnimatorImpactType.ResetTrigger:
                target.ResetTrigger(parameter);
                break;
            case AnimatorImpactType.SetInteger:
                target.SetInteger(parameter, value);
                break;
            case AnimatorImpactType.SetFloat:
                // The integer is widened to a float here, so 3 arrives as 3.0 and fractions can't
                // be expressed.
                target.SetFloat(parameter, value);
                break;
        }
    }

    /// <summary>
    /// Mirrors the cases of Apply, so a new impact needs an entry in both. Without one, Apply does
    /// nothing and the text is "undefined".
    /// </summary>
    protected override string Describe() => impact switch
    {
        AnimatorImpactType.SetBoolTrue => $"{Name} set bool '{parameter}' to True",
        AnimatorImpactType.SetBoolFalse => $"{Name} set bool '{parameter}' to False",
        AnimatorImpactType.SetTrigger => $"{Name} set trigger '{parameter}'",
        AnimatorImpactType.ResetTrigger => $"{Name} reset trigger '{parameter}'",
        AnimatorImpactType.SetInteger => $"{Name} set integer '{parameter}' to {value}",
        AnimatorImpactType.SetFloat => $"{Name} set float '{parameter}' to {value}",
        _ => "undefined",
    };
}
