namespace Kesh.Client.Platform.Ads;

/// <summary>A request to play a rewarded video. At most one of the callbacks is called, with the placement.</summary>
public sealed class VideoAdContext(string placementName = "")
{
    /// <summary>
    /// Where in the game the video is offered. It is empty if a developer starts a video from the console.
    /// </summary>
    public string PlacementName => placementName;

    public Action<string>? OnRewarded { get; init; }

    public Action<string>? OnError { get; init; }

    /// <summary>Called if the player didn't watch the video to its end.</summary>
    public Action<string>? OnCanceled { get; init; }

    public Action<string>? OnNotAvailable { get; init; }
}
