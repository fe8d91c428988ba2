using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Kesh.Client.Platform.Tolv.Notifications;

/// <summary>A notification that the phone shows for the game.</summary>
public sealed record TOLVNotification
{
    private static readonly JsonSerializerOptions Readable = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>An integer as text, by which the phone identifies the notification.</summary>
    public required string Identifier { get; init; }

    public required string Title { get; init; }

    public required string Body { get; init; }

    /// <summary>Time at which the notification is shown, by the device's clock and in UTC.</summary>
    public DateTime FireDate { get; init; }

    public string Sound { get; init; } = "default";

    /// <summary>Data that the game gets back together with the notification.</summary>
    public Dictionary<string, string> DeveloperPayload { get; init; } = [];

    public TOLVNotificationExtraOptionsAndroid AndroidExtraOptions { get; init; } = new();

    public static TOLVNotification Create(string title, string body, int id, DateTime date) =>
        new() { Identifier = id.ToString(CultureInfo.InvariantCulture), Title = title, Body = body, FireDate = date };

    public override string ToString() => JsonSerializer.Serialize(this, Readable);
}

/// <summary>Look and channel of a notification. Android users can mute each channel.</summary>
public sealed record TOLVNotificationExtraOptionsAndroid
{
    public string ChannelId { get; init; } = "";

    public string ChannelName { get; init; } = "";

    public string ChannelGroupId { get; init; } = "";

    public string ChannelGroupName { get; init; } = "";

    public string Icon { get; init; } = "";

    /// <summary>Name of an Android layout; empty for the phone's usual look.</summary>
    public string CustomView { get; init; } = "";

    /// <summary>Texts of the layout, by the names of its elements.</summary>
    public Dictionary<string, string> CustomViewTexts { get; init; } = [];

    public Dictionary<string, string> CustomViewImages { get; init; } = [];

    /// <summary>Name of the layout's element that shows the number of notifications in a group.</summary>
    public string CustomViewGroupCounter { get; init; } = "";
}

public sealed record TOLVNotificationChannelGroup(string Id, string Name);

public sealed record TOLVNotificationChannel(string Id, string Group, string Name, string Description)
{
    /// <summary>Name of the sound; empty for the phone's usual one.</summary>
    public string Sound { get; init; } = "";

    public bool ShowLights { get; init; }

    public bool ShouldVibrate { get; init; }

    public ChannelImportance Importance { get; init; } = ChannelImportance.DEFAULT;
}

public enum ChannelImportance { NONE = 0, MIN = 1, LOW = 2, DEFAULT = 3, HIGH = 4, MAX = 5 }
