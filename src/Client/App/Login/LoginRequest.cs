/*
 * Builds a JSON body from the player's social token, country, device identity and language, and
 * sends it to the address that Auth finds. MakeRequest returns the raw text; LoadingController and
 * EsrvController pass it to SessionManager.Parse and handle the exceptions that leave here.
 */
using System.Text.Json.Nodes;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Social;
using Kesh.Net.Http;
using Kesh.Net.Login;

namespace Kesh.Client.App.Login;

/// <summary>Sends login requests to the server's JSON interface.</summary>
public sealed class LoginRequest(Auth auth, SocialController social, Request request, Func<ClientIdentity> identity)
{
    public const string Login = "Auth:auth";

    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

    /// <summary>Sends a request and returns the text of the response.</summary>
    public async Task<string> MakeRequest(string action, string lang)
    {
        Runtime.Log.Info($"MakeRequest {action}, lang {lang}");
        var body = GetRequestData(lang);
        Logger.LogHttpRequestData(body, "http");
        // The address is awaited before SendRequest starts, so Patience is passed on for the
        // request alone.
        var answer = await request.SendRequest($"{await auth.FindAuthUrl()}?format=json&action={action}", body, Patience);
        Logger.LogHttpResponseData(answer, "http");
        return answer;
    }

    public string GetRequestData(string lang)
    {
        var me = identity();
        // BaseUtcOffset leaves out daylight saving: a zone at UTC+1 gives 3600 in summer too.
        return new JsonObject
        {
            ["auth"] = social.GetTokenData(),
            ["country"] = auth.Country,
            ["timezoneOffset"] = (int)TimeZoneInfo.Local.BaseUtcOffset.TotalSeconds,
            ["lang"] = lang,
            ["version"] = me.Build,
            ["platform"] = me.Platform,
            ["format"] = "json",
            ["config_format"] = "a",
        }.ToJsonString();
    }
}
