/*
 * Answers the leaderboard action with JSON that holds the top of a list and the asking player's
 * place in it. Answer reads the query and runs Describe inside game.Between, which hands the
 * result back through a captured variable. Describe chooses the list and its language.
 */
using System.Collections.Specialized;
using System.Text.Json.Nodes;
using Kesh.Server.Game;
using Kesh.Server.Leaders;

namespace Kesh.Server.Web;

/// <summary>The leaderboards, which anyone may read.</summary>
internal sealed class LeadersApi(GameServer game, Leaderboard leaders, TimeProvider clock, Func<long, string> getLanguage)
{
    private const int MaxShown = 100;

    /// <summary>Answers a request. Returns null if this class doesn't handle the action.</summary>
    public WebAnswer? Answer(string action, NameValueCollection query)
    {
        // Null lets the caller try another handler.
        if (action != "Rating:users")
        {
            return null;
        }

        // A missing or malformed id leaves uid at 0, and the list is still sent.
        _ = long.TryParse(query["data[uid]"], out var uid);
        WebAnswer? answer = null;
        // Only the presence of "data[old]" counts: even "data[old]=0" selects the last list
        // instead of the current one.
        game.Between(() => answer = WebAnswer.Json(Describe(uid, query["data[old]"] != null)));
        // Reached with null only if the callback hasn't set an answer by now.
        return answer ?? new WebAnswer(500, "text/plain", []);
    }

    private string Describe(long uid, bool isLast)
    {
        var now = clock.GetUtcNow().UtcDateTime;
        var language = getLanguage(uid);
        var list = isLast ? leaders.GetLast(now, language) : leaders.GetCurrent(now, language);
        // The place comes from the whole list, not from the entries shown, so a player behind the
        // first 100 is still looked up.
        return new JsonObject
        {
            ["rs"] = 1,
            ["data"] = new JsonObject
            {
                ["list"] = new JsonArray([.. list.Take(MaxShown).Select(static player => new JsonObject
                {
                    ["uid"] = player.Uid, ["name"] = player.Name, ["rating"] = player.Rating, ["ratingMax"] = player.RatingMax,
                    ["avatarId"] = player.AvatarId, ["avatarFrameId"] = player.AvatarFrameId,
                })]),
                ["place"] = Leaderboard.GetPlace(list, uid),
                ["already_not_copied"] = false,
            },
        }.ToJsonString();
    }
}
