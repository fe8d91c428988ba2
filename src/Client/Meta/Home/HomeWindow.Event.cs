/*
 * Shows the first adventure in the player's collection: UpdateEvent sets its visibility, icon and
 * badge, while CountEventDown only refreshes the time left.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Meta.Home;

/// <content>The event that runs for the player.</content>
public sealed partial class HomeWindow
{
    private void UpdateEvent()
    {
        var view = GetInnerRef(InnerRefRole.Adventures)!;
        var running = userInfo.AdventureCollection.FirstOrDefault();
        // Without an adventure, the null-conditional access gives null, so this also hides the
        // view for an empty collection.
        view.Node.ActiveSelf = running?.CurrentStage != null && ScreenType.EventQuest.Exists();
        if (running != null)
        {
            view.SetImage(ImageRole.Icon, running.Proto.Icon);
            view.SetState(userInfo.HasAdventureReward() ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
        }
    }

    private void CountEventDown()
    {
        // An empty collection doesn't match the pattern, so the timer stays untouched.
        if (userInfo.AdventureCollection is [var running, ..])
        {
            GetInnerRef(InnerRefRole.Adventures)!.SetTimeLeft(TextRole.Timer, running.FinishTime - serverTime.UtcNow);
        }
    }
}
