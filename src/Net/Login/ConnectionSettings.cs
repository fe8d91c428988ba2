using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>Limits of the game-server connection. Whatever is missing in the answer is 0.</summary>
public sealed class ConnectionSettings
{
    /// <summary>Milliseconds for finding the host, for connecting and for each exchange over TCP.</summary>
    [JsonPropertyName("socketTimeout")]
    public long SocketTimeout { get; set; }

    [JsonPropertyName("sentryEnabled")]
    public bool SentryEnabled { get; set; }

    /// <summary>Failed starts of one transport before the next one is tried.</summary>
    [JsonPropertyName("transportConnectionsLimit")]
    public int TransportConnectionsLimit { get; set; }

    /// <summary>Milliseconds, as the two below. The server spells the key this way.</summary>
    [JsonPropertyName("httpConnectionTimout")]
    public int HttpConnectionTimeout { get; set; }

    [JsonPropertyName("httpListenTimeout")]
    public int HttpListenTimeout { get; set; }

    [JsonPropertyName("httpSendTimeout")]
    public int HttpSendTimeout { get; set; }

    [JsonPropertyName("reconnectAttempts")]
    public int ReconnectAttempts { get; set; }

    /// <summary>Seconds before each reconnect.</summary>
    [JsonPropertyName("reconnectCooldown")]
    public double ReconnectCooldown { get; set; }

    /// <summary>Seconds to wait for a command's reply; 0 waits for ever.</summary>
    [JsonPropertyName("requestTimeout")]
    public double RequestTimeout { get; set; }
}
