using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Kesh.Client.Platform.Tolv.Notifications;

/// <summary>What the phone tells its player while the game is out of sight.</summary>
public sealed record TOLVNotification
{
    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>A whole number: the phone knows its notifications by these.</summary>
    public required string Identifier { get; init; }

    public required string Title { get; init; }

    public required string Body { get; init; }

    /// <summary>When it comes, by the device's clock, in UTC.</summary>
    public DateTime FireDate { get; init; }

    public string Sound { get; init; } = "default";

    /// <summary>What the game wants to know when the notification has come.</summary>
    public Dictionary<string, string> DeveloperPayload { get; init; } = [];

    public TOLVNotificationExtraOptionsAndroid AndroidExtraOptions { get; init; } = new();

    public static TOLVNotification Create(string title, string body, int id, DateTime date) =>
        new() { Identifier = id.ToString(CultureInfo.InvariantCulture), Title = title, Body = body, FireDate = date };

    public override string ToString() => JsonSerializer.Serialize(this, Readable);
}

/// <summary>How the notification looks, and to which of the game's channels it belongs: players can silence each.</summary>
public sealed record TOLVNotificationExtraOptionsAndroid
{
    public string ChannelId { get; init; } = "";

    public string ChannelName { get; init; } = "";

    public string ChannelGroupId { get; init; } = "";

    public string ChannelGroupName { get; init; } = "";

    public string Icon { get; init; } = "";

    /// <summary>A layout of the game's own; without one the phone uses its usual look.</summary>
    public string CustomView { get; init; } = "";

    /// <summary>The layout's texts by the names of its elements.</summary>
    public Dictionary<string, string> CustomViewTexts { get; init; } = [];

    public Dictionary<string, string> CustomViewImages { get; init; } = [];

    /// <summary>The layout's element that counts notifications of one group.</summary>
    public string CustomViewGroupCounter { get; init; } = "";
}

public sealed record TOLVNotificationChannelGroup(string Id, string Name);

public sealed record TOLVNotificationChannel(string Id, string Group, string Name, string Description)
{
    /// <summary>None for the phone's usual one.</summary>
    public string Sound { get; init; } = "";

    public bool ShowLights { get; init; }

    public bool ShouldVibrate { get; init; }

    public ChannelImportance Importance { get; init; } = ChannelImportance.DEFAULT;
}

public enum ChannelImportance { NONE = 0, MIN = 1, LOW = 2, DEFAULT = 3, HIGH = 4, MAX = 5 }
