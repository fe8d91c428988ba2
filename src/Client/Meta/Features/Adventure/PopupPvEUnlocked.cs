using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Features.Adventure;

/// <summary>Tells the player that they can play the adventure now. Opens once for each player.</summary>
[UiScreen(ScreenType.PopupPVEUnlocked)]
public sealed class PopupPvEUnlocked(PVEUnlockNotification notification) : Window
{
    protected override void OnOpen(object? context)
    {
        notification.MarkShown();
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.Ok, () =>
        {
            CloseSelf();
            Streams.Raise(UiEvent.AdventureModeButtonClick);
        });
    }
}
