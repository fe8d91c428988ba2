using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Net.Http;

namespace Kesh.Client.Platform.Phone;

/// <summary>An account of Brennic, the publisher's sign-in service.</summary>
/// <param name="UserId">Public id of the account.</param>
/// <param name="Code">Secret code that gives access to the account. It must never be logged.</param>
public sealed record PhoneAccount(string UserId, string Code)
{
    public override string ToString() => UserId;
}

/// <summary>
/// Creates and finds accounts of Brennic, the publisher's sign-in service. The game doesn't contact the real service:
/// the game server answers instead, and only knows the codes that it has issued itself.
/// </summary>
public sealed class PhoneNetwork(Request request, Func<Task<string>> findAddress)
{
    /// <exception cref="HttpRequestFailed">The server didn't send a valid answer.</exception>
    public async Task<PhoneAccount> Create() =>
        await Ask("Brennic:create", []) ?? throw new HttpRequestFailed("The network gives no codes");

    /// <summary>
    /// Returns the account that belongs to the code, or null if the code is unknown. Case, spaces and hyphens don't
    /// matter.
    /// </summary>
    /// <exception cref="HttpRequestFailed">The server didn't send a valid answer.</exception>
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
