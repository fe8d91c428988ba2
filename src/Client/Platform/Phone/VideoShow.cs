namespace Kesh.Client.Platform.Phone;

/// <summary>Settings for playing the video once.</summary>
public sealed class VideoShow
{
    /// <summary>
    /// Time after which the video is stopped, in seconds. If this is at least <see cref="VideoStubWindow.Seconds"/>,
    /// the video isn't stopped early, so that the player can earn the reward.
    /// </summary>
    public float Length { get; init; } = VideoStubWindow.Seconds;

    public Action? OnEnded { get; init; }

    public Action? OnClosed { get; init; }
}
