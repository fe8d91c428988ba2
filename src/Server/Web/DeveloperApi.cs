using System.Collections.Specialized;
using System.Text.Json.Nodes;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Web;

/// <summary>Puts a player back to the start or into a prepared state. Only for whoever knows the key of the player's login.</summary>
internal sealed class DeveloperApi(GameServer game, IPlayerRules rules, Storage storage, TimeProvider clock)
{
    private const string Wrong = """{"rs":0,"error":"WRONG_KEY"}""";
    private const string Done = """{"rs":1}""";

    /// <summary>None for actions of others.</summary>
    public WebAnswer? Answer(string action, NameValueCollection query) => action switch
    {
        "User:presets" => WebAnswer.Json(Presets()),
        "User:wipe" => WebAnswer.Json(Replace(query, static _ => { })),
        "User:import" when Preset.All.FirstOrDefault(preset => $"{preset.Id}" == Value(query, "preset_id")) is { } preset =>
            WebAnswer.Json(Replace(query, state => preset.Apply(new Player(state, storage), state, storage))),
        "User:import" => WebAnswer.Json("""{"rs":0,"error":"NO_PRESET"}"""),
        _ => null,
    };

    private static string Presets() => new JsonObject
    {
        ["rs"] = 1,
        ["presets"] = new JsonArray(
            [.. Preset.All.Select(static (preset, place) => new JsonObject { ["id"] = preset.Id, ["title"] = preset.Title, ["ord"] = place + 1 })]),
    }.ToJsonString();

    /// <summary>Games write texts between quotes.</summary>
    private static string Value(NameValueCollection query, string name) => query[$"data[{name}]"]?.Trim('"') ?? "";

    private string Replace(NameValueCollection query, Action<Amf> prepare) =>
        long.TryParse(Value(query, "uid"), out var uid) && game.Change(uid, Value(query, "key"), state =>
        {
            var fresh = rules.Create(uid, clock.GetUtcNow());
            prepare(fresh);
            foreach (var key in state.Content.Keys.ToList())
            {
                state.Unset(key);
            }

            foreach (var (key, value) in fresh.Content)
            {
                state[key] = value;
            }
        })
            ? Done
            : Wrong;
}
