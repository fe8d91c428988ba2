using System.Globalization;
using System.Security.Cryptography;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Core.Amf3;
using Kesh.Net.Login;
using Kesh.Server.Accounts;
using Kesh.Server.Game;

namespace Kesh.Server.Web;

/// <summary>
/// Signs players in with a code, so that they can play on several devices. The code gives access to the player's
/// account, so it must never be part of a URL, because URLs are often logged.
/// </summary>
/// <remarks>
/// In the protocol, the code is an access token of the publisher's account network. This server stands in for that
/// network.
/// </remarks>
internal sealed class AccountsApi(GameServer game, AccountStore accounts, TimeProvider clock)
{
    private const string Network = "bn";

    /// <summary>Letters and digits without 0, 1, I and O, which are easily confused.</summary>
    private const string Letters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
    private const int CodeLength = 20;
    private const int GroupLength = 5;

    private AccountWays Ways => accounts.Ways;

    /// <summary>Answers a request. Returns null if this class doesn't handle the action.</summary>
    public WebAnswer? Answer(string action, byte[] body)
    {
        Func<JsonElement, JsonObject>? answer = action switch
        {
            "Brennic:create" => _ => CreateCode(),
            "Brennic:find" => request => FindCode(Text(request, "access_token")),
            "Auth:connectSocnet" => request => ForPlayer(request, Connect),
            "Auth:relocate" => request => ForPlayer(request, Relocate),
            "Auth:disconnectSocnet" => request => ForPlayer(request, Disconnect),
            _ => null,
        };
        if (answer == null)
        {
            return null;
        }

        WebAnswer? result = null;
        game.Between(() =>
        {
            try
            {
                result = WebAnswer.Json(answer(JsonElement.Parse(body)).ToJsonString());
            }
            catch (JsonException)
            {
                result = new WebAnswer(400, "text/plain", []);
            }
        });
        return result ?? new WebAnswer(500, "text/plain", []);
    }

    /// <summary>Returns the part of the login answer that describes the player's code.</summary>
    public SocialLinks GetLinks(long uid)
    {
        var links = new SocialLinks();
        game.Between(() => links.Bn = Ways.FindCodeOf(uid) is { } number ? [ToText(number)] : null);
        return links;
    }

    private static string ToText(long number) => number.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Returns an undefined element if the part is missing or <paramref name="map"/> isn't an object.
    /// </summary>
    private static JsonElement Part(JsonElement map, string name) =>
        map.ValueKind == JsonValueKind.Object && map.TryGetProperty(name, out var part) ? part : default;

    /// <summary>Returns a text or number as text; empty for anything else.</summary>
    /// <exception cref="JsonException">The text contains invalid characters.</exception>
    private static string Text(JsonElement map, string name)
    {
        try
        {
            return Part(map, name) is { ValueKind: JsonValueKind.String or JsonValueKind.Number } value ? value.ToString() : "";
        }
        catch (InvalidOperationException error)
        {
            throw new JsonException(error.Message, error);
        }
    }

    private static JsonObject Error(string text) => new() { ["error"] = text };

    private static JsonObject Success() => new() { ["rs"] = 1 };

    /// <summary>
    /// Returns the code in capital letters, without spaces and hyphens. Texts that are too long become empty.
    /// </summary>
    private static string Tidy(string code) => code.Length > 100
        ? ""
        : string.Concat(code.Where(static letter => letter != '-' && !char.IsWhiteSpace(letter))).ToUpperInvariant();

    private static JsonObject Describe(string code, long number) => new()
    {
        ["user_id"] = ToText(number),
        ["access_token"] = string.Join('-', code.Chunk(GroupLength).Select(static group => new string(group))),
    };

    private JsonObject CreateCode()
    {
        var code = RandomNumberGenerator.GetString(Letters, CodeLength);
        return Describe(code, Ways.AddCode(code, clock.GetUtcNow()));
    }

    /// <summary>
    /// A code without a player counts as unknown. Otherwise it could be taken for the code of the player who types it,
    /// while its real owner still sees it for the first time.
    /// </summary>
    private JsonObject FindCode(string typed) =>
        Tidy(typed) is var code && Ways.FindCode(code) is (var number, not null) ? Describe(code, number) : Error("ERROR_UNKNOWN_CODE");

    /// <summary>Finds the player who uses the device that sent the request, and answers the request for them.</summary>
    private JsonObject ForPlayer(JsonElement request, Func<string, long, JsonElement, JsonObject> answer)
    {
        var device = Text(Part(Part(request, "auth"), "mob"), "device_id");
        var data = Part(request, "data");
        return Ways.FindPlayer(device) is not { } uid ? Error("ERROR_SOCNET_UNAUTHORIZED")
            : Text(data, "socnet") != Network ? Error("ERROR_UNKNOWN_SOCNET")
            : answer(device, uid, data);
    }

    private JsonObject Connect(string device, long uid, JsonElement data)
    {
        if (FindSentCode(data) is not var (number, owner))
        {
            return Error("ERROR_SOCNET_UNAUTHORIZED");
        }

        if (owner == uid)
        {
            return Success();
        }

        if (Text(data, "relocate") != "1")
        {
            if (owner is { } other)
            {
                return new JsonObject
                {
                    ["error"] = "ERROR_USER_LOGIN_CONFLICT",
                    ["conflict_user"] = DescribePlayer(other),

                    // Whether the current player has a code of their own. If not, they may lose access to their account
                    // when the device switches to the other player.
                    ["has_own"] = Ways.FindCodeOf(uid) != null,
                };
            }

            if (Ways.FindCodeOf(uid) != null)
            {
                return Error("ERROR_SOCNET_EXISTS");
            }
        }

        if (owner == null)
        {
            game.SignOut(uid, Ways.GiveNewCode(number, uid, device));
        }
        else
        {
            Ways.GiveCode(number, uid);
        }

        return Success();
    }

    private JsonObject Relocate(string device, long uid, JsonElement data)
    {
        if (FindSentCode(data) is not (_, { } owner) || Text(data, "uid") != ToText(owner))
        {
            return Error("ERROR_SOCNET_UNAUTHORIZED");
        }

        Ways.Lead(device, owner);
        return Success();
    }

    private JsonObject Disconnect(string device, long uid, JsonElement data)
    {
        Ways.DropCode(uid);
        return Success();
    }

    private (long Number, long? Uid)? FindSentCode(JsonElement data) => Ways.FindCode(Tidy(Text(Part(data, "request"), "access_token")));

    private JsonObject DescribePlayer(long uid)
    {
        var state = accounts.Peek(uid) ?? Amf.NewArray();
        return new JsonObject
        {
            ["uid"] = uid,
            ["name"] = state.GetString("name"),
            ["registerTime"] = state.GetInt("registerTime"),
            ["castleLevel"] = state.GetInt("castleLevel"),
            ["rating"] = state.GetInt("rating"),
        };
    }
}
