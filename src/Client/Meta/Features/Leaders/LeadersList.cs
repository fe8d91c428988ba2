using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Meta.Features.Profile;
using Kesh.Client.User;
using Kesh.Core.Time;
using Kesh.Net.Http;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>The leaderboard of a season. Keeps the server's reply for a while.</summary>
public abstract class LeadersList(UserInfo userInfo, SessionManager sessionManager, Request request, ServerTime serverTime)
{
    private readonly ReactiveProperty<UserData?> _user = new(null);
    private List<UserData> _users = [];
    private DateTime _requestTime = DateTime.MinValue;

    /// <summary>Number of requests so far. Only the reply to the most recent one counts.</summary>
    private int _requests;

    /// <summary>
    /// Raised with the leaderboard when the most recent request has ended; null if the leaderboard isn't ready yet or
    /// the request failed.
    /// </summary>
    public Subject<List<UserData>?> OnUsersReceived { get; } = new();

    /// <summary>
    /// The player's own entry; null until the leaderboard is loaded, and again after <see cref="Reset"/>.
    /// </summary>
    public ReadOnlyReactiveProperty<UserData?> User => _user;

    /// <summary>
    /// The player's position on the leaderboard, starting with 1; -1 before the server's reply, and if its list doesn't
    /// contain the player.
    /// </summary>
    public int UserIndex { get; private set; } = -1;

    public bool InProgress { get; private set; }

    protected virtual bool IsPast => false;

    protected UserInfo UserInfo => userInfo;

    protected ServerTime ServerTime => serverTime;

    private bool IsCacheValid => _users.Count > 0
        && (serverTime.UtcNow - _requestTime).TotalSeconds is >= 0 and var age && age < userInfo.Storage.SeasonSettings.ListCacheLifetime;

    /// <summary>
    /// Requests the leaderboard from the server. If the previous reply is recent and contains players, raises
    /// <see cref="OnUsersReceived"/> with it instead.
    /// </summary>
    public void Request(int uid)
    {
        var number = ++_requests;
        InProgress = false;
        if (IsCacheValid)
        {
            OnUsersReceived.OnNext(_users);
            return;
        }

        UserIndex = -1;
        _users = [];
        InProgress = true;
        var parameters = new JsonObject();
        AddParameters(parameters);
        parameters["uid"] = uid;
        Ask(parameters, number).Forget("#leaders# The list");
    }

    /// <summary>Forgets the previous reply, so that the next request asks the server.</summary>
    public void Reset()
    {
        _requestTime = DateTime.MinValue;
        _user.Value = null;
    }

    protected virtual void AddParameters(JsonObject parameters)
    {
    }

    private async Task Ask(JsonObject parameters, int number)
    {
        string? answer = null;
        try
        {
            var server = sessionManager.Session?.Content?.ServerUrl?.OriginalString ?? "";
            answer = await request.MakeCustomRequest("Rating:users", server, parameters, json: true, post: false);
        }
        catch (HttpRequestFailed error)
        {
            Log.Warning($"#leaders# No list came: {error.Message}");
        }

        if (number == _requests && userInfo.HasStorage)
        {
            InProgress = false;
            OnUsersReceived.OnNext(answer == null ? null : Parse(answer));
        }
    }

    private List<UserData>? Parse(string json)
    {
        try
        {
            var data = JsonSerializer.Deserialize(json, LeadersJson.Default.RatingUsersResponse)?.Data ?? throw new JsonException("There is no answer");
            if (data.IsWaiting)
            {
                return null;
            }

            _users = data.Users ?? throw new JsonException("The list is missing");
            _user.Value = Prepare(_users) ?? new UserData(userInfo) { Place = data.UserPlace };
        }
        catch (JsonException error)
        {
            Log.Error($"#leaders# Can't read the list: {error.Message}");
            return null;
        }

        _requestTime = serverTime.UtcNow;
        return _users;
    }

    /// <summary>Sets the position of each player and returns the entry of this game's player, or null.</summary>
    private UserData? Prepare(List<UserData> users)
    {
        UserData? own = null;
        for (var i = 0; i < users.Count; i++)
        {
            var user = users[i];
            user.Place = i + 1;
            if (user.Id == userInfo.Id.Value)
            {
                user.Follow(userInfo);
                user.Fill(userInfo);
                (own, UserIndex) = (user, user.Place);
            }
            else
            {
                user.Fix(userInfo.Storage, IsPast);
            }
        }

        return own;
    }
}
