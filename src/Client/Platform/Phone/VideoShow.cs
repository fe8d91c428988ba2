namespace Kesh.Client.Platform.Phone;

/// <summary>One showing of the video.</summary>
public sealed class VideoShow
{
    /// <summary>Seconds after which it closes by itself; it is only over after <see cref="VideoStubWindow.Seconds"/>.</summary>
    public float Length { get; init; } = VideoStubWindow.Seconds;

    public Action? OnEnded { get; init; }

    public Action? OnClosed { get; init; }
}
