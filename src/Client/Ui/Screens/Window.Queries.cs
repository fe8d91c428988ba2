using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using R3;
using static Kesh.Client.Ui.Screens.ElementKinds;

namespace Kesh.Client.Ui.Screens;

/// <content>Members that find open windows and their UI elements.</content>
public partial class Window
{
    private CompositeDisposable _elements = [];

    /// <summary>
    /// Returns the open window of this type, or null if there is none. If there are several, returns the one that
    /// opened last.
    /// </summary>
    public static Window? GetWindow(ScreenType type)
    {
        Window? found = null;
        Streams.Raise(UiEvent.GetWindow, (Action<Window>)(window => found = window.ScreenType == type ? window : found));
        return found;
    }

    /// <summary>
    /// Finds a node by its tag. If no tag is given, finds the node by its path of names. If both are given, the node
    /// with the tag must also have the name; otherwise the result is null.
    /// </summary>
    public static Node? GetUIObject(ScreenType type, string? tag, string? name)
    {
        var window = GetWindow(type);
        if (window == null || string.IsNullOrEmpty(tag))
        {
            return string.IsNullOrEmpty(name) ? null : window?.Node.Find(name);
        }

        var found = window.Node.FindTag(tag);
        return string.IsNullOrEmpty(name) || found?.Name == name ? found : null;
    }

    public static ScreenButtonInfo? GetButtonInfo(ButtonSelector selector, string? id = null) => Button.Find(selector, id);

    public static ScreenTextInfo? GetTextInfo(TextSelector selector) => Text.Find(selector);

    public static ScreenTextInputInfo? GetTextInputInfo(TextInputSelector selector) => TextInput.Find(selector);

    public static ScreenDropdownInfo? GetDropdownInfo(DropdownSelector selector) => Dropdown.Find(selector);

    public static ScreenToggleInfo? GetToggleInfo(ToggleSelector selector) => Toggle.Find(selector);

    public static ScreenImageInfo? GetImageInfo(ImageSelector selector) => Image.Find(selector);

    public static ScreenScrollerInfo? GetScrollerInfo(ScrollerSelector selector) => Scroller.Find(selector);

    public static ScreenVideoPlayerInfo? GetVideoPlayerInfo(VideoPlayerSelector selector) => VideoPlayer.Find(selector);

    /// <summary>
    /// Lets tutorials and tests find the elements that are in the window at this moment. Call it again after you have
    /// added elements.
    /// </summary>
    protected void RegisterElements()
    {
        _elements.Dispose();
        _elements = [];
        _innerWhileOpened?.Add(_elements);
        var views = new List<ReferenceView>();
        Node.GetAllInChildren(views, includeInactive: true);
        foreach (var view in views)
        {
            foreach (var button in view.Buttons)
            {
                if (button is { HasRole: true, IsExported: false })
                {
                    void Report() => Streams.Raise(UiEvent.ScreenButtonClick, new ClickInfo(ScreenType, button.Role, view.RefId, view.Tags));
                    button.Button.Watched += Report;
                    _elements.Add(Disposable.Create(() => button.Button.Watched -= Report));
                }
            }
        }

        _elements.Add(Button.Answer(views, ScreenType));
        _elements.Add(Text.Answer(views, ScreenType));
        _elements.Add(Image.Answer(views, ScreenType));
        _elements.Add(TextInput.Answer(views, ScreenType));
        _elements.Add(Dropdown.Answer(views, ScreenType));
        _elements.Add(Toggle.Answer(views, ScreenType));
        _elements.Add(VideoPlayer.Answer(views, ScreenType));
        _elements.Add(Scroller.Answer(views, ScreenType));
    }
}
