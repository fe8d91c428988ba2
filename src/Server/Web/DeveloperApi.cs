using System.Collections.Specialized;
using System.Text.Json.Nodes;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Web;

/// <summary>
/// Resets a player to the start or to a prepared state. Such a request must contain the key of the player's last login.
/// </summary>
internal sealed class DeveloperApi(GameServer game, IPlayerRules rules, Storage storage, TimeProvider clock)
{
    /// <summary>Answers a request. Returns null if this class doesn't handle the action.</summary>
    public WebAnswer? Answer(string action, NameValueCollection query) => action switch
    {
        "User:presets" => WebAnswer.Json(Presets()),
        "User:wipe" => Replace(query, static _ => { }),
        "User:import" when Preset.All.FirstOrDefault(preset => $"{preset.Id}" == query.GetData("preset_id")) is { } preset =>
            Replace(query, state => preset.Apply(new Player(state, storage), state, storage)),
        "User:import" => WebAnswer.Json("""{"rs":0,"error":"NO_PRESET"}"""),
        _ => null,
    };

    private static string Presets() => new JsonObject
    {
        ["rs"] = 1,
        ["presets"] = new JsonArray(
            [.. Preset.All.Select(static (preset, place) => new JsonObject { ["id"] = preset.Id, ["title"] = preset.Title, ["ord"] = place + 1 })]),
    }.ToJsonString();

    private WebAnswer Replace(NameValueCollection query, Action<Amf> prepare) => query.ChangePlayer(game, account =>
    {
        var fresh = rules.Create(account.Uid, clock.GetUtcNow());
        fresh["name"] = account.State.GetString("name");
        prepare(fresh);
        Clear(account.State);
        Clear(account.Hidden);
        foreach (var (key, value) in fresh.Content)
        {
            account.State[key] = value;
        }
    });

    private static void Clear(Amf map)
    {
        foreach (var key in map.Content.Keys.ToList())
        {
            map.Unset(key);
        }
    }
}
