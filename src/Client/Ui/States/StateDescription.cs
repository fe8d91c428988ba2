using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.States;

/// <summary>The kind of element that a change applies to.</summary>
public enum StateDescriptionTargetType
{
    Element, Animator, Image, RichText, Rect, Button, AlphaGroup, TweenAnimation, Animation, Sound, SkeletonAnimation,
    LayoutGroup, TextColor, ImageColor, State, LayoutElement, Component, Graphic, RichTextInput, ScrollerPadding,
    ButtonSound, ToggleSound,
}

/// <summary>A change that a state makes, such as showing a UI element or playing a sound.</summary>
public abstract class StateDescription
{
    public abstract StateDescriptionTargetType Type { get; }

    /// <summary>
    /// Whether the change does nothing, because something that it needs is missing, such as its target.
    /// </summary>
    public abstract bool IsEmpty { get; }

    /// <summary>Describes the change for developers.</summary>
    public string ReadableDescription => IsEmpty ? "empty" : Describe();

    /// <summary>Applies the change. Returns its duration in seconds.</summary>
    public abstract float Apply(StateReference state, ReferenceView view);

    public override string ToString() => $"{GetType().Name} - {ReadableDescription}";

    protected abstract string Describe();

    protected static string NameOf(Component? component) => component?.Node.Name ?? "";
}

/// <summary>A change whose target has the type <typeparamref name="T"/>.</summary>
public abstract class StateDescription<T>(T? target) : StateDescription
    where T : class
{
    public T? Target => target;

    public override bool IsEmpty => target == null;

    protected string Name => target switch
    {
        Node node => node.Name,
        Component component => NameOf(component),
        _ => "",
    };

    public override float Apply(StateReference state, ReferenceView view)
    {
        Apply(target!, view);
        return 0f;
    }

    protected virtual void Apply(T target, ReferenceView view)
    {
    }
}
