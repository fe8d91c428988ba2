namespace Kesh.Client.Platform.Phone;

/// <summary>Settings for playing the video once.</summary>
public sealed class VideoShow
{
    /// <summary>
    /// Time after which the video is stopped, in seconds. The player can earn the reward only if this is at least
    /// <see cref="VideoStubWindow.Seconds"/>.
    /// </summary>
    public float Length { get; init; } = VideoStubWindow.Seconds;

    public Action? OnEnded { get; init; }

    public Action? OnClosed { get; init; }
}
