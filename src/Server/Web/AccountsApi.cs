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
/// Signing in with a code, and with it the way to one's own player on another device. The code is the access token of the maker's
/// network, for which this server stands in; it opens the player, so it never stands in an address.
/// </summary>
internal sealed class AccountsApi(GameServer game, AccountStore accounts, TimeProvider clock)
{
    private const string Network = "bn";

    /// <summary>None that can be taken for another.</summary>
    private const string Letters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
    private const int CodeLength = 20;
    private const int GroupLength = 5;

    private AccountWays Ways => accounts.Ways;

    /// <summary>None for actions of others.</summary>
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

    /// <summary>What the login tells about the player's code.</summary>
    public SocialLinks GetLinks(long uid)
    {
        var links = new SocialLinks();
        game.Between(() => links.Bn = Ways.FindCodeOf(uid) is { } number ? [ToText(number)] : null);
        return links;
    }

    private static string ToText(long number) => number.ToString(CultureInfo.InvariantCulture);

    /// <summary>Nothing where there is nothing, or something else than it should be.</summary>
    private static JsonElement Part(JsonElement map, string name) =>
        map.ValueKind == JsonValueKind.Object && map.TryGetProperty(name, out var part) ? part : default;

    /// <summary>Numbers count as texts.</summary>
    /// <exception cref="JsonException">The bytes are none that letters have.</exception>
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

    /// <summary>However it was typed.</summary>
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

    private JsonObject FindCode(string typed) =>
        Tidy(typed) is var code && Ways.FindCode(code) is var (number, _) ? Describe(code, number) : Error("ERROR_UNKNOWN_CODE");

    /// <summary>The asking device says for whom it asks.</summary>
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

                    // Whether the one who asks could come back, should he go over to the other.
                    ["has_own"] = Ways.FindCodeOf(uid) != null,
                };
            }

            if (Ways.FindCodeOf(uid) != null)
            {
                return Error("ERROR_SOCNET_EXISTS");
            }
        }

        Ways.GiveCode(number, uid);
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
