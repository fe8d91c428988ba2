using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.Settings;

/// <summary>Asks whether the player wants to keep an account that will be deleted soon.</summary>
[UiScreen(ScreenType.PopupCancelAccountDeletion)]
public sealed class PopupCancelDeletionWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    /// <summary>Whether the player has decided to keep the account.</summary>
    public bool IsCanceling { get; private set; }

    protected override void OnOpen(object? context)
    {
        IsCanceling = false;
        CloseOn(ButtonRole.Cancel, ButtonRole.Back, ButtonRole.Exit);
        OnClick(ButtonRole.CancelAccountDeletion, () =>
        {
            IsCanceling = true;
            CloseSelf();
        });
        EverySecond(UpdateTimer);
    }

    private void UpdateTimer()
    {
        var left = userInfo.AccountDeletionTime - serverTime.UtcNow;
        if (left < TimeSpan.Zero)
        {
            CloseSelf();
        }
        else
        {
            SetTimeLeft(TextRole.Timer, left);
        }
    }
}
