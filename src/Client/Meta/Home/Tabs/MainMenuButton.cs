using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Tree;

namespace Kesh.Client.Meta.Home.Tabs;

/// <summary>A button of the tab bar. It is expanded while its tab is open, and starts collapsed.</summary>
public sealed class MainMenuButton : Component
{
    private bool _isCollapsed = true;

    public bool IsDisabled
    {
        get;
        set
        {
            field = value;
            Refs.SetState(value ? StateRole.Disabled : StateRole.Enabled);
        }
    }

    private ReferenceView Refs => field ??= Node.Get<ReferenceView>()!;

    /// <summary>Shows a badge with the text. Hides it if the text is null or empty.</summary>
    public void ShowNotification(string? text)
    {
        Refs.SetState(string.IsNullOrEmpty(text) ? StateRole.Reset : StateRole.Notification);
        Refs.SetText(TextRole.Count, text);
    }

    public void ShowNotificationMark(bool isShown) => ShowNotification(isShown ? "!" : null);

    public void Expand() => SetCollapsed(false, StateRole.FadeOut);

    public void Collapse() => SetCollapsed(true, StateRole.FadeIn);

    public void ExpandInstant() => SetCollapsed(false, StateRole.Opened);

    public void CollapseInstant() => SetCollapsed(true, StateRole.Closed);

    private void SetCollapsed(bool isCollapsed, StateRole look)
    {
        if (_isCollapsed != isCollapsed)
        {
            _isCollapsed = isCollapsed;
            Refs.SetState(look);
        }
    }
}
