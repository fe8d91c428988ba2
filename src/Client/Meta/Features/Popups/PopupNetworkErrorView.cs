using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Popups;

/// <summary>The connection is lost. Whoever opens it says what happens after it has closed.</summary>
[UiScreen(ScreenType.PopupNetworkError)]
public sealed class PopupNetworkErrorView : Window
{
    public void OnButtonOkClick() => CloseAfter(SetState(StateRole.FadeOut)).Forget("#ui# PopupNetworkError");

    protected override void OnOpen(object? context) =>
        GetButton(ButtonRole.Ok)?.Subscribe(OnButtonOkClick).AddTo(WhileOpened);
}
