using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home;

/// <content>The event that runs for the player.</content>
public sealed partial class HomeWindow
{
    private bool _isCountingEvent;

    private void UpdateEvent()
    {
        var view = GetInnerRef(InnerRefRole.Adventures)!;
        var running = userInfo.AdventureCollection.FirstOrDefault();
        view.Node.ActiveSelf = running?.CurrentStage != null && ScreenType.EventQuest.Exists();
        if (running != null)
        {
            view.SetImage(ImageRole.Icon, running.Proto.Icon);
            view.SetState(userInfo.HasAdventureReward() ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
            if (view.Node.ActiveSelf && !_isCountingEvent)
            {
                _isCountingEvent = true;
                CountEventDown().Forget("#ui# The time that an event has left");
            }
        }
    }

    private async Task CountEventDown()
    {
        var closed = Closed;
        var view = GetInnerRef(InnerRefRole.Adventures)!;
        while (userInfo.AdventureCollection is [var running, ..] && running.FinishTime > serverTime.UtcNow)
        {
            var left = running.FinishTime - serverTime.UtcNow;
            view.SetText(TextRole.Timer, Storage.GetFormattedTime(left));

            // Seconds show in the last hour only: until then home rests.
            await Waits.WaitSecondsRealtime(left.TotalHours >= 1 ? left.Seconds + 1 : 1, closed);
        }

        _isCountingEvent = false;
    }
}
