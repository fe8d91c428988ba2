using System.Collections.Specialized;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Web;

/// <summary>Reads the data that games send in the query of a URL.</summary>
internal static class QueryData
{
    private const string Wrong = """{"rs":0,"error":"WRONG_KEY"}""";
    private const string Done = """{"rs":1}""";

    /// <summary>Returns a value without the quotes that games put around texts; empty if it is missing.</summary>
    public static string GetData(this NameValueCollection query, string name) => query[$"data[{name}]"]?.Trim('"') ?? "";

    /// <summary>Changes the player who sends the request, if it contains the key of their last login.</summary>
    public static WebAnswer ChangePlayer(this NameValueCollection query, GameServer game, Action<Account> change) => WebAnswer.Json(
        long.TryParse(query.GetData("uid"), out var uid) && game.Change(uid, query.GetData("key"), change) ? Done : Wrong);
}
