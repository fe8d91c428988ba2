using System.Text.Json.Serialization;

namespace Kesh.Net.Login;

/// <summary>Connection settings for the game server. Numbers that the login answer doesn't contain are 0.</summary>
public sealed class ConnectionSettings
{
    /// <summary>
    /// Time limit for each step over TCP (finding the host, connecting, sending, and then waiting for any message), in
    /// milliseconds.
    /// </summary>
    [JsonPropertyName("socketTimeout")]
    public long SocketTimeout { get; set; }

    [JsonPropertyName("sentryEnabled")]
    public bool SentryEnabled { get; set; }

    /// <summary>Number of failed attempts with one transport before the next one is tried.</summary>
    [JsonPropertyName("transportConnectionsLimit")]
    public int TransportConnectionsLimit { get; set; }

    /// <summary>Time limit for connecting over HTTP, in milliseconds. The server misspells the key.</summary>
    [JsonPropertyName("httpConnectionTimout")]
    public int HttpConnectionTimeout { get; set; }

    /// <summary>Time limit for a request that waits for the server's next message, in milliseconds.</summary>
    [JsonPropertyName("httpListenTimeout")]
    public int HttpListenTimeout { get; set; }

    /// <summary>Time limit for sending a command over HTTP, in milliseconds.</summary>
    [JsonPropertyName("httpSendTimeout")]
    public int HttpSendTimeout { get; set; }

    [JsonPropertyName("reconnectAttempts")]
    public int ReconnectAttempts { get; set; }

    /// <summary>Time to wait before trying to restore a lost connection, in seconds.</summary>
    [JsonPropertyName("reconnectCooldown")]
    public double ReconnectCooldown { get; set; }

    /// <summary>Time to wait for a command's reply, in seconds; 0 for no limit.</summary>
    [JsonPropertyName("requestTimeout")]
    public double RequestTimeout { get; set; }
}
