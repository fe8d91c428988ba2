/*
 * Pairs controls, nodes and nested views with a role, so that ReferenceView can search its lists
 * through the inherited Is and hand out the match. The wrappers keep no copy of a control's state:
 * reads and writes go straight to the wrapped object. The methods that copy a link only raise an
 * editor event with the wrapper itself as its subject.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Video;

namespace Kesh.Client.Ui.Views;

public sealed class TextInputReference : BaseReference<TextInputRole>
{
    public required TextInput InputField { get; init; }

    public string Text => InputField.Text;

    public void SetText(string text) => InputField.Text = text;

    /// <summary>
    /// Changes only the node's own flag, so the input stays hidden while a parent is inactive.
    /// </summary>
    public void SetActive(bool active) => InputField.Node.ActiveSelf = active;

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyTextInputLink, this);
}

public sealed class DropdownReference : BaseReference<DropdownRole>
{
    public required Dropdown DropdownField { get; init; }

    /// <summary>Index of the selected option.</summary>
    public int Value
    {
        get => DropdownField.Value;
        set => DropdownField.Value = value;
    }

    public void SetValue(int index) => Value = index;

    public void SetActive(bool active) => DropdownField.Node.ActiveSelf = active;

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyDropdownLink, this);
}

/// <summary>
/// An animator. Values that are set through this object are ignored while the animator's node is inactive.
/// </summary>
public sealed class AnimatorReference : BaseReference<AnimatorRole>
{
    public required Animator Animator { get; init; }

    /// <summary>
    /// A value that arrives while the node is inactive is dropped, not queued, so callers must set
    /// it again after activation.
    /// </summary>
    public void SetBool(string parameter, bool value)
    {
        if (Animator.Node.IsActive)
        {
            Animator.SetBool(parameter, value);
        }
    }

    public void SetTrigger(string parameter)
    {
        if (Animator.Node.IsActive)
        {
            Animator.SetTrigger(parameter);
        }
    }
}

/// <summary>
/// ReferenceView.SetProgress overwrites the slider's range with 0 to 1, so 30 of 120 becomes 0.25.
/// </summary>
public sealed class SliderReference : BaseReference<SliderRole>
{
    public required Slider Slider { get; init; }

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopySliderLink, this);
}

/// <summary>
/// Several images may share a role: ReferenceView.SetImage changes them all, whereas GetImage
/// returns the first.
/// </summary>
public sealed class ImageReference : BaseReference<ImageRole>
{
    public required Image Image { get; init; }

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyImageLink, this);
}

public sealed class ObjectReference : BaseReference<ObjectRole>
{
    public required Node Object { get; init; }

    public void CopyUniversalLink() => Streams.Raise(EditorEvent.CopyObjectLink, this);
}

public sealed class VideoPlayerReference : BaseReference<VideoPlayerRole>
{
    public required VideoPlayer VideoPlayer { get; init; }
}

/// <summary>
/// Leads into a nested view with its own element lists, as when FillUserAvatarView fills the avatar
/// images there.
/// </summary>
public sealed class InnerRefReference : BaseReference<InnerRefRole>
{
    public required ReferenceView InnerRef { get; init; }
}

public sealed class ContainerReference : BaseReference<ContainerRole>
{
    public required ContainerView Container { get; init; }
}
