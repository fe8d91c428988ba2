using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Content;
using Kesh.Core.Text;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Video;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Views;

/// <content>
/// Access to UI elements by role. The methods that get an element return the first one with the role. If there is none,
/// they return null, and most of them also log an error.
/// </content>
public sealed partial class ReferenceView
{
    public ButtonReference? GetButton(ButtonRole role) => Find(Buttons, role, "button");

    public TextReference? GetText(TextRole role) => Find(Texts, role, "text");

    public Image? GetImage(ImageRole role) => Find(Images, role, "image")?.Image;

    public Toggle? GetToggle(ToggleRole role) => Find(Toggles, role, "toggle")?.Toggle;

    public Slider? GetSlider(SliderRole role) => Find(Sliders, role, "slider")?.Slider;

    public Node? GetObject(ObjectRole role) => Find(Objects, role, "object")?.Object;

    public AnimatorReference? GetAnimator(AnimatorRole role) => Find(Animators, role, "animator");

    public ScrollerReference? GetScroller(ScrollerRole role) => Find(Scrollers, role, "scroller");

    public VideoPlayer? GetVideoPlayer(VideoPlayerRole role) => Find(VideoPlayers, role, "video player")?.VideoPlayer;

    public ContainerView? GetContainer(ContainerRole role) => Find(Containers, role, "container")?.Container;

    public ContainerView? Get(ContainerRole role) => GetContainer(role);

    public ReferenceView? GetInnerRef(InnerRefRole role, bool quietly = false) =>
        Find(InnerRefs, role, quietly ? null : "inner reference view")?.InnerRef;

    public TextInputReference? GetTextInput(TextInputRole role) => Find(TextsInputs, role);

    public DropdownReference? GetDropdown(DropdownRole role) => Find(Dropdowns, role);

    public bool TryGetContainer(ContainerRole role, out ContainerView? view)
    {
        view = Find(Containers, role)?.Container;
        return view != null;
    }

    public bool HasButton(ButtonRole role) => Find(Buttons, role) != null;

    public bool HasImage(ImageRole role) => Find(Images, role) != null;

    public bool HasState(StateRole role) => Find(States, role) != null;

    /// <summary>Sets all texts with this role.</summary>
    public void SetText(TextRole role, string? value)
    {
        foreach (var text in Texts)
        {
            if (text.Is(role))
            {
                text.SetText(value);
            }
        }
    }

    /// <summary>
    /// Sets all texts with this role to a number or another value, usually without allocating a string.
    /// </summary>
    public void SetText<T>(TextRole role, T value)
        where T : struct, ISpanFormattable
    {
        foreach (var text in Texts)
        {
            if (text.Is(role))
            {
                text.SetText(value);
            }
        }
    }

    /// <summary>
    /// Shows on all progress bars with this role how much of the goal is reached. If the goal is 0, the bars are full.
    /// </summary>
    public void SetProgress(SliderRole role, float value, float goal)
    {
        if (Find(Sliders, role, "slider") == null)
        {
            return;
        }

        foreach (var slider in Sliders)
        {
            if (slider.Is(role))
            {
                (slider.Slider.IsWhole, slider.Slider.Min, slider.Slider.Max) = (false, 0f, 1f);
                slider.Slider.Value = goal <= 0f ? 1f : Math.Clamp(value / goal, 0f, 1f);
            }
        }
    }

    /// <summary>Shows a remaining time, such as "3h 07m". A negative time is shown as 0.</summary>
    public void SetTimeLeft(TextRole role, TimeSpan left)
    {
        if (_storage is { } storage)
        {
            SetText(role, new TimeLeft(storage, left > TimeSpan.Zero ? left : TimeSpan.Zero));
        }
    }

    /// <summary>Shows an amount as the player's language writes it, such as "12,450".</summary>
    public void SetAmount(TextRole role, long amount) => SetText(role, new Amount(amount));

    /// <summary>Replaces "{0}" and so on in the phrases of all texts with this role.</summary>
    public void SetTextValues(TextRole role, params ReadOnlySpan<object?> values)
    {
        var isFilled = false;
        foreach (var text in Texts)
        {
            if (text.Is(role) && text.Identificator != "")
            {
                text.SetText(GetPhrase(text.Identificator).F(values));
                isFilled = true;
            }
        }

        if (!isFilled)
        {
            Log.Error($"No text with a role {role} has a phrase for its values, scene path: {Node.GetScenePath()}");
        }
    }

    public void SetImage(ImageRole role, Sprite? sprite)
    {
        if (Find(Images, role, "image") == null)
        {
            return;
        }

        foreach (var image in Images)
        {
            if (image.Is(role))
            {
                image.Image.Sprite = sprite;
            }
        }
    }

    /// <summary>Shows a picture from the art folder, or a part of one, as in "atlas/part".</summary>
    public void SetImage(ImageRole role, string spritePath)
    {
        if (Find(Images, role, "image") == null)
        {
            return;
        }

        if (ResourceManagerExt.TryLoadSprite(spritePath, out var sprite))
        {
            SetImage(role, sprite);
        }
        else
        {
            Log.Error($"Can't load a sprite {spritePath} for an image with a role {role}, scene path: {Node.GetScenePath()}");
        }
    }

    public void FillAvatarView(string avatarPath, string avatarFramePath)
    {
        SetImage(ImageRole.Avatar, avatarPath);
        SetImage(ImageRole.Frame, avatarFramePath);
    }

    public void FillUserAvatarView(string avatarPath, string avatarFramePath) =>
        GetInnerRef(InnerRefRole.UserAvatar)?.FillAvatarView(avatarPath, avatarFramePath);

    /// <param name="kind">What to call the element in the log if it is missing; null to log nothing.</param>
    private T? Find<T, TRole>(List<T> list, TRole role, string? kind = null)
        where T : BaseReference<TRole>
        where TRole : struct, Enum
    {
        foreach (var element in list)
        {
            if (element.Is(role))
            {
                return element;
            }
        }

        if (kind != null)
        {
            Log.Error($"View {Node.Name} does not contain {kind} with role {role}, scene path: {Node.GetScenePath()}");
        }

        return null;
    }
}
