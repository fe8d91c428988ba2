namespace Kesh.Client.Platform.Phone;

/// <summary>Settings for playing the video once.</summary>
public sealed class VideoShow
{
    /// <summary>
    /// Time after which the video closes, in seconds. If it is shorter than <see cref="VideoStubWindow.Seconds"/>, the
    /// video doesn't reach its end.
    /// </summary>
    public float Length { get; init; } = VideoStubWindow.Seconds;

    public Action? OnEnded { get; init; }

    public Action? OnClosed { get; init; }
}
