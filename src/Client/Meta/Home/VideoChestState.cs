using Kesh.Client.Ui.Roles;
using Kesh.Client.User;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Home;

public static class VideoChestState
{
    /// <summary>
    /// Returns the state that shows whether the player can watch a video for the chest or take its reward.
    /// </summary>
    public static StateRole GetVideoChestState(this UserInfo user, ServerTime time)
    {
        var settings = user.Storage.VideoSettings;
        return user.ChestAdProgress.Value == settings.ChestProgressLimit ? StateRole.Reward
            : user.ChestAdResetTime.Value.AddSeconds(settings.ChestCooldown) < time.UtcNow ? StateRole.Watchable
            : StateRole.Watched;
    }

    /// <summary>
    /// Whether a video or the chest's reward is waiting, and videos are available. Both the tab bar and the bank show a
    /// mark then.
    /// </summary>
    public static bool IsVideoChestWaiting(this UserInfo user, AppContext app, ServerTime time) =>
        app.IsAdAvail.Value && user.GetVideoChestState(time) is StateRole.Watchable or StateRole.Reward;
}
