using System.Net;

namespace Kesh.Server;

public sealed record ServerOptions
{
    /// <summary>The players' data; without a file they live as long as the server.</summary>
    public string? DataFile { get; init; }

    /// <summary>Holds the manifests, such as config_en.amf, and the templates that they name.</summary>
    public required string ContentFolder { get; init; }

    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>TCP port of the login, the content and polling; 0 takes one that is free.</summary>
    public int WebPort { get; init; }

    /// <summary>TCP port of the game server; 0 takes one that is free.</summary>
    public int SocketPort { get; init; }

    /// <summary>UDP port of the rooms; 0 takes one that is free.</summary>
    public int RoomPort { get; init; }

    /// <summary>How long a player looks for a human opponent before he gets a bot.</summary>
    public TimeSpan SearchTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>
    /// The same while nobody else is online: somebody may come, and who searches can read a tip or change his mind. None where time is
    /// stepped, as the search goes on by the real one.
    /// </summary>
    public TimeSpan LoneSearchTime { get; init; } = TimeSpan.FromSeconds(2);

    /// <summary>How long a game waits for this server's word before it connects anew.</summary>
    public TimeSpan AnswerTime { get; init; } = TimeSpan.FromSeconds(10);

    /// <summary>When nobody is let in; none is planned without it.</summary>
    public (DateTimeOffset Start, DateTimeOffset End)? Maintenance { get; init; }

    /// <summary>Games of an older build must be renewed first.</summary>
    public int MinClientVersion { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>New players begin with the tutorial; otherwise they know everything.</summary>
    public bool HasTutorial { get; init; }

    /// <summary>Obeys the commands with which developers change their own player.</summary>
    public bool IsDev { get; init; }
}
