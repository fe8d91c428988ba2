using Kesh.Client.App.Player;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>Where the player is between battles.</summary>
[UiScreen(ScreenType.Home)]
public sealed class HomeWindow(UserInfo userInfo) : Window
{
    protected override void OnOpen(object? context) =>
        userInfo.Nick.Subscribe(nick => SetText(TextRole.Name, PlayerText.Literal(nick))).AddTo(WhileOpened);
}
