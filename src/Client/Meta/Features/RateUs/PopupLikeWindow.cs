using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Features.RateUs;

/// <summary>Does the player like the game? Either answer counts: he isn't asked again so soon.</summary>
[UiScreen(ScreenType.PopupLike)]
public sealed class PopupLikeWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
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
