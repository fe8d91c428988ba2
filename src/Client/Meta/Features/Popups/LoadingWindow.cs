using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>Covers a change of scenes. Its opener may name a state.</summary>
[UiScreen(ScreenType.LoadingSplashScreen)]
public sealed class LoadingWindow : Window
{
    protected override void OnOpen(object? context) => SetState(context as StateRole? ?? StateRole.Short);
}
