namespace Kesh.Client.Platform.Phone;

/// <summary>Settings for playing the video once.</summary>
public sealed class VideoShow
{
    /// <summary>
    /// Time after which the video closes early, in seconds. If it isn't shorter than
    /// <see cref="VideoStubWindow.Seconds"/>, the video plays to its end.
    /// </summary>
    public float Length { get; init; } = VideoStubWindow.Seconds;

    public Action? OnEnded { get; init; }

    public Action? OnClosed { get; init; }
}
