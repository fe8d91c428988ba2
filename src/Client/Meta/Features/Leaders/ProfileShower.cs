using Kesh.Client.Meta.Features.Profile;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>
/// Opens the profile of a player on a leaderboard. Requests the details that the leaderboard doesn't contain.
/// </summary>
public sealed class ProfileShower(UserInfo userInfo, ServerTime serverTime)
{
    /// <param name="userData">The player. The requested details are stored here and used again for a while.</param>
    /// <param name="window">
    /// The window with the leaderboard. It shows that the profile is loading. If the player closes it before the
    /// profile has loaded, the profile doesn't open.
    /// </param>
    public void OpenProfile(UserData userData, Window window)
    {
        if (userData.Id == userInfo.Id.Value)
        {
            ScreenType.UserProfile.Open(new UserData(userInfo));
            return;
        }

        if ((serverTime.UtcNow - userData.RequestTime).TotalSeconds < userInfo.Storage.SeasonSettings.UserProfileCacheLifetime)
        {
            ScreenType.UserProfile.Open(userData);
            return;
        }

        // The loading state covers the leaderboard, so that the player can't click another entry.
        window.SetState(StateRole.Loading);
        var closed = window.Closed;
        new GetUserInfoCommand(userData.Id)
        {
            OnSuccess = reply => End(() => ScreenType.UserProfile.Open(userData.Parse(reply, userInfo.Storage, serverTime.UtcNow))),
            OnError = error =>
            {
                Log.Warning($"#leaders# No profile came: {error}");
                End(() => ScreenType.Hint.Open(userInfo.Storage.GetPhrase("SomethingWentWrong")));
            },
        }.Send();

        void End(Action next)
        {
            if (!closed.IsCancellationRequested)
            {
                window.SetState(StateRole.LoadingComplete);
                next();
            }
        }
    }
}
