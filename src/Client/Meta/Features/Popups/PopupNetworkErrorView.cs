using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>
/// Tells the player that the connection was lost. The code that opened this window decides what happens afterwards.
/// </summary>
[UiScreen(ScreenType.PopupNetworkError)]
public sealed class PopupNetworkErrorView : Window
{
    public void OnButtonOkClick() => CloseAfter(SetState(StateRole.FadeOut)).Forget("#ui# PopupNetworkError");

    protected override void OnOpen(object? context) => OnClick(ButtonRole.Ok, OnButtonOkClick);
}
