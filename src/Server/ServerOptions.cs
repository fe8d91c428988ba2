using System.Net;

namespace Kesh.Server;

public sealed record ServerOptions
{
    /// <summary>File with the players' data; null to keep the data in memory until the server ends.</summary>
    public string? DataFile { get; init; }

    /// <summary>Folder with the manifests, such as config_en.amf, and the templates that they name.</summary>
    public required string ContentFolder { get; init; }

    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>TCP port for logins, content and polling; 0 for any free port.</summary>
    public int WebPort { get; init; }

    /// <summary>TCP port of the game server; 0 for any free port.</summary>
    public int SocketPort { get; init; }

    /// <summary>UDP port of the rooms' server; 0 for any free port.</summary>
    public int RoomPort { get; init; }

    /// <summary>
    /// Time after which a player who has found no human opponent gets a bot. While no other player is online,
    /// <see cref="LoneSearchTime"/> applies instead.
    /// </summary>
    public TimeSpan SearchTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Time after which a searching player gets a bot if no other player is online; 0 for a bot at once.
    /// </summary>
    public TimeSpan LoneSearchTime { get; init; } = TimeSpan.FromSeconds(2);

    /// <summary>Time for which a game waits for the server's answer before it reconnects.</summary>
    public TimeSpan AnswerTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Time of the planned maintenance; null if none is planned. Players can't play during this time. Only battles that
    /// have already begun can be finished.
    /// </summary>
    public (DateTimeOffset Start, DateTimeOffset End)? Maintenance { get; init; }

    /// <summary>Lowest build that may play. Older games have to be updated first.</summary>
    public int MinClientVersion { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Whether new players start with the tutorial. Otherwise it counts as finished.</summary>
    public bool HasTutorial { get; init; }

    /// <summary>
    /// Whether the server is for developers. If so, it accepts developers' commands and logs, and lets players into
    /// rooms without an invitation.
    /// </summary>
    public bool IsDev { get; init; }
}
