using Kesh.Client.Foundation.Login;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Net.Http;
using R3;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>
/// The leaderboard of the current season. Forgets the server's previous reply when the player's rating changes.
/// </summary>
public sealed class CurrentLeaders : LeadersList, IDisposable
{
    private readonly IDisposable _subscription;

    public CurrentLeaders(UserInfo userInfo, SessionManager sessionManager, Request request, ServerTime serverTime)
        : base(userInfo, sessionManager, request, serverTime) => _subscription = userInfo.Rating.Subscribe(_ => Reset());

    public void Dispose() => _subscription.Dispose();
}
