using Kesh.Client.Meta.Features.Profile;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>Opens the profile of somebody on a list; what the list doesn't tell comes from the server.</summary>
public sealed class ProfileShower(UserInfo userInfo, ServerTime serverTime)
{
    /// <param name="userData">Keeps the details, which stay good for a while.</param>
    /// <param name="window">Shows that something is loading. Closed meanwhile, it opens nothing any more.</param>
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

        // Loading covers the list, so that nobody else can be touched.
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
