using Kesh.Core.Rooms;
using Kesh.Runtime;

namespace Kesh.Client.Foundation;

/// <summary>What the program that starts the game decides.</summary>
public sealed record GameOptions
{
    /// <summary>The content that comes with the program.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>Belongs to one player on this device: preferences and downloaded content.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Gives the address at which the game logs in, as soon as there is a server. Asked before every login.</summary>
    public required Func<Task<string>> FindAuthUrl { get; init; }

    /// <summary>Shows a page of the web.</summary>
    public Action<Uri> OpenPage { get; init; } = static _ => { };

    /// <summary>Where the player's system says it is: two letters, or none.</summary>
    public string Country { get; init; } = "";

    /// <summary>Servers compare what follows the last point.</summary>
    public string Version { get; init; } = "1.0.1";

    /// <summary>Web requests wait at least that long for their answers, on a machine that is known to be busy.</summary>
    public TimeSpan LeastPatience { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Puts something between the game and the rooms, to see what goes through.</summary>
    public Func<IRoomClient, IRoomClient> WatchRooms { get; init; } = static rooms => rooms;

    /// <summary>Nobody looks: battles show nothing and wait for nobody to close a screen.</summary>
    public bool IsUnwatched { get; init; }

    /// <summary>
    /// Brings the developers' tools. Without them no server can run a command on the player's machine, and no log leaves it.
    /// </summary>
    public bool IsDev { get; init; }

    /// <summary>Its name, for developers.</summary>
    public string GraphicsDevice { get; init; } = "";

    /// <summary>Of the interface to it, for developers.</summary>
    public string GraphicsVersion { get; init; } = "";

    /// <summary>The file of <see cref="PersistentSettings"/>.</summary>
    public string SettingsFile => Path.Combine(DataFolder, "settings.json");

    /// <summary>What the phone remembers of its own accord.</summary>
    public string PhoneFile => Path.Combine(DataFolder, "phone.json");
}
