using Kesh.Content.Facts;
using Kesh.Core.App;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Runtime;

namespace Kesh.Client.Foundation;

/// <summary>Settings that the program passes to the game at the start.</summary>
public sealed record GameOptions
{
    /// <summary>Folder with the content that is shipped with the program.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>Folder with this player's preferences and downloaded content.</summary>
    public required string DataFolder { get; init; }

    /// <summary>
    /// Returns the address for logins and for the simulated phone's account requests. May wait until the server has
    /// started.
    /// </summary>
    public required Func<Task<string>> FindAuthUrl { get; init; }

    /// <summary>Loads the facts on another thread; null to load them when the game is created.</summary>
    public Task<DB>? Facts { get; init; }

    /// <summary>Opens a web page in the player's browser.</summary>
    public Action<Uri> OpenPage { get; init; } = static _ => { };

    /// <summary>The country that is set in the player's system, in two letters; empty if it is unknown.</summary>
    public string Country { get; init; } = "";

    /// <summary>
    /// Version of the game. If the number after the last dot is below the minimum that the server sends, the player has
    /// to update the game.
    /// </summary>
    public string Version { get; init; } = BuildConfig.Version;

    /// <summary>
    /// Minimum time-out of web requests, and of the last commands when the game ends. Test runs set a high value,
    /// because a busy machine may answer late.
    /// </summary>
    public TimeSpan LeastPatience { get; init; }

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Network between the game and the rooms' server.</summary>
    public RoomNetwork RoomNetwork { get; init; } = RoomNetwork.Real;

    /// <summary>Wraps the connection to the rooms' server, so that messages can be recorded or changed.</summary>
    public Func<IRoomClient, IRoomClient> WatchRooms { get; init; } = static rooms => rooms;

    /// <summary>
    /// Whether the game runs without a player who watches. Battles then show nothing and don't wait for the player to
    /// close windows.
    /// </summary>
    public bool IsUnwatched { get; init; }

    /// <summary>
    /// Whether the developers' tools exist. Without them, the server can't run console commands in the game, and the
    /// log never leaves the player's machine.
    /// </summary>
    public bool IsDev { get; init; }

    /// <summary>
    /// Name of the graphics device and version of OpenGL, for developers. They are known when the window is open.
    /// </summary>
    public Task<(string Device, string Version)> Graphics { get; init; } = Task.FromResult(("", ""));

    /// <summary>File of the game's own <see cref="PersistentSettings"/>.</summary>
    public string SettingsFile => Path.Combine(DataFolder, "settings.json");

    /// <summary>File in which the simulated phone stores its own data.</summary>
    public string PhoneFile => Path.Combine(DataFolder, "phone.json");
}
