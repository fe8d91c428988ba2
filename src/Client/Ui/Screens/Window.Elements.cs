/*
 * Finds and changes a window's elements by typed roles. Apart from CloseOn, which builds on
 * OnClick, each member passes its arguments straight to Refs, so nothing here works until Refs has
 * been assigned. SetOpened ends the handlers of all views just before it calls OnOpen, so add
 * handlers in OnOpen or later, and again at each opening. The type of the role picks the overload
 * and with it the type of the result or value. Getters can return null, which callers must handle.
 */
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;
using Kesh.Engine.Video;

namespace Kesh.Client.Ui.Screens;

/// <content>
/// Shortcuts to the members of <see cref="Refs"/>. Handlers that are added here are removed when the window closes.
/// </content>
public partial class Window
{
    /// <summary>Calls the action for each click until the window closes.</summary>
    public void OnClick(ButtonRole role, Action action) => Refs.OnClick(role, action);

    public TabGroup AddTabs(Action<ButtonRole> selected, params ButtonRole[] tabs) => Refs.AddTabs(selected, tabs);

    /// <summary>
    /// The role's type decides what the action receives: a bool for a toggle, a float for a slider,
    /// an int for a dropdown and a string for a text input.
    /// </summary>
    public void OnChange(ToggleRole role, Action<bool> action) => Refs.OnChange(role, action);

    public void OnChange(SliderRole role, Action<float> action) => Refs.OnChange(role, action);

    public void OnChange(DropdownRole role, Action<int> action) => Refs.OnChange(role, action);

    public void OnChange(TextInputRole role, Action<string> action) => Refs.OnChange(role, action);

    /// <summary>
    /// Keep the result if the action must stop while the window is still open.
    /// </summary>
    public IDisposable EverySecond(Action action) => Refs.EverySecond(action);

    /// <summary>
    /// Without roles, this adds nothing.
    /// </summary>
    public void CloseOn(params ReadOnlySpan<ButtonRole> roles)
    {
        foreach (var role in roles)
        {
            // CloseSelf reads ScreenType at the click, not here, so a window that several screen
            // types share closes the one with which it was last opened.
            OnClick(role, CloseSelf);
        }
    }

    public ReferenceView? GetInnerRef(InnerRefRole role, bool quietly = false) => Refs.GetInnerRef(role, quietly);

    /// <summary>
    /// Takes no quietly argument, so use GetInnerRef to pass one.
    /// </summary>
    public ReferenceView? Get(InnerRefRole role) => Refs.GetInnerRef(role);

    public ContainerView? GetContainer(ContainerRole role) => Refs.GetContainer(role);

    public ContainerView? Get(ContainerRole role) => Refs.GetContainer(role);

    public Toggle? GetToggle(ToggleRole role) => Refs.GetToggle(role);

    public Toggle? Get(ToggleRole role) => Refs.GetToggle(role);

    public Slider? GetSlider(SliderRole role) => Refs.GetSlider(role);

    public Slider? Get(SliderRole role) => Refs.GetSlider(role);

    public ButtonReference? GetButton(ButtonRole role) => Refs.GetButton(role);

    public ButtonReference? Get(ButtonRole role) => Refs.GetButton(role);

    public Node? GetObject(ObjectRole role) => Refs.GetObject(role);

    public Node? Get(ObjectRole role) => Refs.GetObject(role);

    public Image? GetImage(ImageRole role) => Refs.GetImage(role);

    public Image? Get(ImageRole role) => Refs.GetImage(role);

    public AnimatorReference? GetAnimator(AnimatorRole role) => Refs.GetAnimator(role);

    public TextReference? GetText(TextRole role) => Refs.GetText(role);

    public TextReference? Get(TextRole role) => Refs.GetText(role);

    public TextInputReference? GetTextInput(TextInputRole role) => Refs.GetTextInput(role);

    public TextInputReference? Get(TextInputRole role) => Refs.GetTextInput(role);

    public DropdownReference? GetDropdown(DropdownRole role) => Refs.GetDropdown(role);

    public DropdownReference? Get(DropdownRole role) => Refs.GetDropdown(role);

    public ScrollerReference? GetScroller(ScrollerRole role) => Refs.GetScroller(role);

    public ScrollerReference? Get(ScrollerRole role) => Refs.GetScroller(role);

    public VideoPlayer? GetVideoPlayer(VideoPlayerRole role) => Refs.GetVideoPlayer(role);

    public VideoPlayer? Get(VideoPlayerRole role) => Refs.GetVideoPlayer(role);

    /// <summary>
    /// The task can be passed to CloseAfter, which closes the window once it is done, unless the
    /// window was closed in the meantime.
    /// </summary>
    public Task SetState(StateRole role, bool quietly = false) => Refs.SetState(role, quietly);

    public bool HasState(StateRole role) => Refs.HasState(role);

    public float FinishAnimationsForState(StateRole role) => Refs.FinishAnimationsForState(role);

    public void SetText(TextRole role, string? text) => Refs.SetText(role, text);

    /// <summary>
    /// Takes numbers and other formattable structs, so SetText(role, 5) needs no ToString. A
    /// nullable such as int? does not meet the constraint.
    /// </summary>
    public void SetText<T>(TextRole role, T value)
        where T : struct, ISpanFormattable => Refs.SetText(role, value);

    public void SetProgress(SliderRole role, float value, float goal) => Refs.SetProgress(role, value, goal);

    public void SetTimeLeft(TextRole role, TimeSpan left) => Refs.SetTimeLeft(role, left);

    public void SetAmount(TextRole role, long amount) => Refs.SetAmount(role, amount);

    public void SetTextValues(TextRole role, params ReadOnlySpan<object?> values) => Refs.SetTextValues(role, values);

    public void SetImage(ImageRole role, string spritePath) => Refs.SetImage(role, spritePath);

    /// <summary>
    /// A bare null fits both overloads and does not compile, so cast it to Sprite.
    /// </summary>
    public void SetImage(ImageRole role, Sprite? sprite) => Refs.SetImage(role, sprite);
}
