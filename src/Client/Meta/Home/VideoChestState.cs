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
}
