using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Net.Http;

namespace Kesh.Client.Platform.Phone;

/// <summary>An account of the maker's network.</summary>
/// <param name="UserId">Its public number.</param>
/// <param name="Code">Opens it: never logged.</param>
public sealed record PhoneAccount(string UserId, string Code)
{
    public override string ToString() => UserId;
}

/// <summary>The phone's way to the maker's network. Each game server is one of its own, and knows only the codes that it gave.</summary>
public sealed class PhoneNetwork(Request request, Func<Task<string>> findAddress)
{
    /// <exception cref="HttpRequestFailed">There is no answer.</exception>
    public async Task<PhoneAccount> Create() =>
        await Ask("Brennic:create", []) ?? throw new HttpRequestFailed("The network gives no codes");

    /// <summary>The account that the code opens, however it is typed; none if nobody knows it.</summary>
    /// <exception cref="HttpRequestFailed">There is no answer.</exception>
    public Task<PhoneAccount?> Find(string code) => Ask("Brennic:find", new JsonObject { ["access_token"] = code });

    private async Task<PhoneAccount?> Ask(string action, JsonObject question)
    {
        try
        {
            var answer = await request.SendRequest(
                $"{await findAddress()}?format=json&action={action}", question.ToJsonString(), Request.CustomRequestTimeout);
            var account = JsonNode.Parse(answer)!;
            return account["access_token"] is { } code ? new PhoneAccount((string)account["user_id"]!, (string)code!) : null;
        }
        catch (Exception error) when (error is JsonException or IOException or InvalidOperationException)
        {
            throw new HttpRequestFailed($"The network doesn't answer: {error.GetType().Name}");
        }
    }
}
