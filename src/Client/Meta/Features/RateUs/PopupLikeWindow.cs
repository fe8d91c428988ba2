using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.RateUs;

/// <summary>
/// Asks whether the player likes the game. Both answers are counted, so that the question isn't asked too often.
/// </summary>
[UiScreen(ScreenType.PopupLike)]
public sealed class PopupLikeWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    /// <summary>Always false, because Escape would count as a no.</summary>
    public override bool LeavesByKey => false;

    protected override void OnOpen(object? context)
    {
        OnClick(ButtonRole.Ok, () => Answer(UiEvent.AcceptLike));
        OnClick(ButtonRole.Cancel, () => Answer(UiEvent.CancelLike));
    }

    private void Answer(UiEvent answer)
    {
        new AppRateShowCommand().Send();
        userInfo.AppRateTime = serverTime.UtcNow;
        userInfo.AppRateShown++;
        Streams.Raise(answer);
    }
}
