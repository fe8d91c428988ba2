using Kesh.Client.Ui.Roles;
using Kesh.Client.User;
using Kesh.Core.Time;

namespace Kesh.Client.Meta.Home;

public static class VideoChestState
{
    /// <summary>How the chest for videos shows.</summary>
    public static StateRole GetVideoChestState(this UserInfo user, ServerTime time)
    {
        var settings = user.Storage.VideoSettings;
        return user.ChestAdProgress.Value == settings.ChestProgressLimit ? StateRole.Reward
            : user.ChestAdResetTime.Value.AddSeconds(settings.ChestCooldown) < time.UtcNow ? StateRole.Watchable
            : StateRole.Watched;
    }
}
