using System.Net;
using Kesh.Net.Rooms;

namespace Kesh.Server;

public sealed record ServerOptions
{
    /// <summary>File with the players' data; null to keep the data in memory until the server ends.</summary>
    public string? DataFile { get; init; }

    /// <summary>Folder with the manifests, such as config_en.amf, and the templates that they name.</summary>
    public required string ContentFolder { get; init; }

    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>
    /// TCP port of the web server, for logins, content and everything else over HTTP; 0 for any free port.
    /// </summary>
    public int WebPort { get; init; }

    /// <summary>TCP port of the game server; 0 for any free port.</summary>
    public int SocketPort { get; init; }

    /// <summary>UDP port of the rooms' server; 0 for any free port.</summary>
    public int RoomPort { get; init; }

    /// <summary>
    /// Time after which bots take the free seats of a searching player's duel or co-op battle. While no other player is
    /// online, <see cref="LoneSearchTime"/> applies instead.
    /// </summary>
    public TimeSpan SearchTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>Time after which bots take the free seats if no other player is online; 0 for bots at once.</summary>
    public TimeSpan LoneSearchTime { get; init; } = TimeSpan.FromSeconds(2);

    /// <summary>
    /// Time for which a game that has sent a command waits for any response from the server. After that, it reconnects.
    /// </summary>
    public TimeSpan AnswerTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>
    /// Time of the planned maintenance; null if none is planned. During this time, players can only finish a battle or
    /// an adventure run that has begun.
    /// </summary>
    public (DateTimeOffset Start, DateTimeOffset End)? Maintenance { get; init; }

    /// <summary>
    /// Lowest build of the game that may play on this server. A game checks this only when it is loaded, and asks the
    /// player to update if it is too old.
    /// </summary>
    public int MinClientVersion { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Network between the games and the rooms' server.</summary>
    public RoomNetwork RoomNetwork { get; init; } = RoomNetwork.Real;

    /// <summary>Whether new players start with the tutorial. Otherwise it counts as finished.</summary>
    public bool HasTutorial { get; init; }

    /// <summary>
    /// Whether the server is for developers. It then accepts developers' commands, uploaded logs and requests to reset
    /// a player, and lets players into rooms without an invitation.
    /// </summary>
    public bool IsDev { get; init; }
}
