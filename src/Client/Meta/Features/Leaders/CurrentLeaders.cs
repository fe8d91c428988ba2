using Kesh.Client.Foundation.Login;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Net.Http;
using R3;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>
/// The leaderboard of the current season. After a change of the player's rating, the next request asks the server
/// again.
/// </summary>
public sealed class CurrentLeaders : LeadersList, IDisposable
{
    private readonly IDisposable _subscription;

    public CurrentLeaders(UserInfo userInfo, SessionManager sessionManager, Request request, ServerTime serverTime)
        : base(userInfo, sessionManager, request, serverTime) => _subscription = userInfo.Rating.Subscribe(_ => Reset());

    public void Dispose() => _subscription.Dispose();
}
