using Kesh.Runtime;

namespace Kesh.Client.App.Startup;

/// <summary>What the program that starts the game decides.</summary>
public sealed record GameOptions
{
    /// <summary>The content that comes with the program.</summary>
    public required string ContentFolder { get; init; }

    /// <summary>Belongs to one player on this device: preferences and downloaded content.</summary>
    public required string DataFolder { get; init; }

    /// <summary>Where the game logs in.</summary>
    public required string AuthUrl { get; init; }

    /// <summary>Servers compare what follows the last point.</summary>
    public string Version { get; init; } = "1.0.1";

    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>The file of <see cref="PersistentSettings"/>.</summary>
    public string SettingsFile => Path.Combine(DataFolder, "settings.json");
}
