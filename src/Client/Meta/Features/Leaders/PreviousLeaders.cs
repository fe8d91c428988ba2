/*
 * Requests the previous season's leaderboard by adding that season's start to the parameters; the
 * base class does the rest.
 */
using System.Text.Json.Nodes;
using Kesh.Client.Foundation.Login;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Net.Http;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>The final leaderboard of the previous season.</summary>
public sealed class PreviousLeaders(UserInfo userInfo, SessionManager sessionManager, Request request, ServerTime serverTime)
    : LeadersList(userInfo, sessionManager, request, serverTime)
{
    protected override bool IsPast => true;

    /// <summary>
    /// The start is taken as UTC and sent in whole Unix seconds, under the key "old".
    /// </summary>
    protected override void AddParameters(JsonObject parameters) => parameters["old"] =
        new DateTimeOffset(UserInfo.Storage.SeasonSettings.GetPreviousSeasonStart(ServerTime.UtcNow), TimeSpan.Zero).ToUnixTimeSeconds();
}
