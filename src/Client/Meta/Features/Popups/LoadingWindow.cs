using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Covers the screen while scenes change, and behind a rewarded video. The context can be a state to show.
/// </summary>
[UiScreen(ScreenType.LoadingSplashScreen)]
public sealed class LoadingWindow : LoadingCover
{
    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        SetState(context as StateRole? ?? StateRole.Short);
    }
}
