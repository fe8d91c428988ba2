using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Runtime;

namespace Kesh.Net.Http;

/// <summary>Writes requests and answers to the log, without the secrets that open an account.</summary>
public static class Logger
{
    private static readonly JsonSerializerOptions Indented = new()
    {
        WriteIndented = true,
        Encoder = System.Text.Encodings.Web.JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
    };

    public static void LogHttpRequestData(string body, string? info)
    {
        if (info != null)
        {
            Log.Info($"#http# [{TimeOfDay}] request {info}: {WithoutSecrets(body)?.ToJsonString(Indented) ?? body}");
        }
    }

    /// <summary>Logs a request. This changes <paramref name="body"/>: its secrets are removed.</summary>
    public static void LogEsrvRequestData(JsonNode? body, string info)
    {
        RemoveSecrets(body);
        Log.Info($"#esrv# [{TimeOfDay}] request {info}: {body?.ToJsonString(Indented)}");
    }

    public static void LogHttpResponseData(string text, string? info)
    {
        if (info == null)
        {
            return;
        }

        var json = WithoutSecrets(text);
        var line = $"#http# [{TimeOfDay}] Response {info}: {json?.ToJsonString(Indented) ?? text}";
        if (json is JsonObject answer && answer["err"] is JsonValue error && error.ToString().Length > 0)
        {
            Log.Error(line);
        }
        else
        {
            Log.Info(line);
        }
    }

    /// <summary>Returns the address without its query, which may contain a key.</summary>
    public static string WithoutQuery(string url) => url.Split('?')[0];

    private static string TimeOfDay =>
        DateTimeOffset.UtcNow.ToLocalTime().ToString("HH:mm:ss", CultureInfo.InvariantCulture);

    /// <summary>Parses the text and removes its secrets. Returns null if the text isn't JSON.</summary>
    private static JsonNode? WithoutSecrets(string text)
    {
        try
        {
            var json = JsonNode.Parse(text);
            RemoveSecrets(json);
            return json;
        }
        catch (JsonException)
        {
            return null;
        }
        catch (ArgumentException)
        {
            // An object contains a key twice, so its secrets can't be found. Nothing of it is logged.
            return new JsonObject();
        }
    }

    private static void RemoveSecrets(JsonNode? node)
    {
        switch (node)
        {
            case JsonObject map:
                map.Remove("auth");
                map.Remove("key");
                map.Remove("deviceId");
                map.Remove("access_token");
                foreach (var (_, child) in map)
                {
                    RemoveSecrets(child);
                }

                break;
            case JsonArray list:
                foreach (var child in list)
                {
                    RemoveSecrets(child);
                }

                break;
        }
    }
}
