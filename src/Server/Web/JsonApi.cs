using System.Collections.Concurrent;
using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Core.Text;
using Kesh.Net.Login;
using Kesh.Server.Game;
using Kesh.Server.Rooms;

namespace Kesh.Server.Web;

/// <summary>Answers logins over the JSON interface, and refuses the actions that no other class handles.</summary>
internal sealed class JsonApi(
    GameServer game, ContentFiles content, RoomServer rooms, RoomGuests guests, TimeProvider clock, int socketPort)
{
    private const int LongestDeviceId = 200;

    private readonly ConcurrentDictionary<long, string> _languages = [];

    /// <summary>Default names of new players by language, such as "Player {0}"; null until they are needed.</summary>
    private Dictionary<string, string>? _nameless;

    public required ServerOptions Options { get; init; }

    /// <summary>Returns a player's linked accounts in social networks.</summary>
    public required Func<long, SocialLinks> FindLinks { get; init; }

    public WebAnswer Answer(string action, WebRequest request) => action switch
    {
        "Auth:auth" => Login(request.Body, request.Address),
        _ => WebAnswer.Json("""{"error":"ERROR_UNKNOWN_ACTION"}"""),
    };

    /// <summary>
    /// Returns the language in which the player last logged in; English if they haven't since the server started.
    /// </summary>
    public string GetLanguage(long uid) => _languages.GetValueOrDefault(uid, "en");

    /// <summary>Translates a name that the game gave the player. A name that the player chose stays.</summary>
    private string FindName(long uid, string name, string lang)
    {
        if (!name.Contains($"{uid}", StringComparison.Ordinal))
        {
            return name;
        }

        _nameless ??= content.GetPhraseInEachLanguage("New_player", "Player {0}");
        return name == PlayerName.Nameless(uid) || _nameless.Values.Any(phrase => phrase.F(uid) == name)
            ? _nameless.GetValueOrDefault(lang, "Player {0}").F(uid)
            : name;
    }

    /// <param name="body">Contains the device's id and the language.</param>
    /// <param name="address">
    /// The server's address as the game knows it. Behind a router it differs from the address on which the server
    /// listens.
    /// </param>
    private WebAnswer Login(byte[] body, Uri address)
    {
        string? device, lang;
        try
        {
            var request = JsonNode.Parse(body);
            device = (string?)request?["auth"]?["mob"]?["device_id"];
            lang = (string?)request?["lang"];
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException or ArgumentException)
        {
            return new WebAnswer(400, "text/plain", []);
        }

        if (string.IsNullOrEmpty(device) || device.Length > LongestDeviceId)
        {
            return WebAnswer.Json("""{"error":"ERROR_NO_DEVICE"}""");
        }

        lang = lang != null && content.HasLanguage(lang) ? lang : "en";
        var (uid, key) = game.Login(device, (uid, name) => FindName(uid, name, lang));
        _languages[uid] = lang;
        var now = clock.GetUtcNow().ToUnixTimeSeconds();

        // Read the version before the build stamp. If the content is packed in between, the game then loads it once
        // more than necessary. In the other order, it would report content that it doesn't have.
        var version = content.ReadVersion();
        return WebAnswer.Json(new Session
        {
            Lang = lang,
            Uid = uid,
            ServerId = game.ServerId,
            CurrentTime = now,

            // The game regards the maintenance as started only after its first second, so do the same here. Otherwise a
            // game that logs in during this second would still be kept out after the maintenance.
            IsMaintenance = Options.Maintenance?.Start.ToUnixTimeSeconds() < now,
            TechWorksStartTimestamp = Options.Maintenance?.Start.ToUnixTimeSeconds() ?? 0,
            TechWorksEndTimestamp = Options.Maintenance?.End.ToUnixTimeSeconds() ?? 0,
            Content = new Net.Login.Content
            {
                BuildTs = content.ReadBuildStamp(),
                ServerUrl = address,
                ContentUrl = new Uri(address, "c/"),
                ConfigUrl = ContentFiles.ManifestOf(lang),
            },
            Platform = new Platform { AppStoreUrl = new Uri(address, "store"), MinClientVersion = Options.MinClientVersion },
            Settings = new Settings { SendLogsUrl = new Uri(address, "logs/") },
            SocialLinks = FindLinks(uid),
            Esrv = new Esrv
            {
                Host = address.IdnHost,
                Port = socketPort,
                Http = new Uri(address, "lp"),
                Key = key,
                Eid = 1,

                // The game sends the version back to show which content it has.
                Tag = version,
                Rooms = new RoomAccess { Port = rooms.Port, Key = guests.Issue(uid) },
                ConnectionSettings = Limits,
            },
        }.ToJson());
    }

    private ConnectionSettings Limits => new()
    {
        SocketTimeout = (long)Options.AnswerTime.TotalMilliseconds,
        TransportConnectionsLimit = 2,
        HttpConnectionTimeout = 5000,
        HttpListenTimeout = 30000,
        HttpSendTimeout = (int)Options.AnswerTime.TotalMilliseconds,
        ReconnectAttempts = 3,
        ReconnectCooldown = 1,
        RequestTimeout = 15,
    };
}
