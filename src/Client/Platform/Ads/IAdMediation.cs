namespace Kesh.Client.Platform.Ads;

/// <summary>
/// Finds and plays rewarded videos. Each place in the game that offers them has a name, its placement. The events are
/// raised on the main thread.
/// </summary>
public interface IAdMediation
{
    event Action<bool> VideoAvailabilityChanged;

    /// <summary>Raised with the placement when the player has earned the reward.</summary>
    event Action<string> VideoRewarded;

    /// <summary>
    /// Raised when the video has played to its end, but not if the player closed it earlier. Its last picture may still
    /// be visible.
    /// </summary>
    event Action VideoEnded;

    event Action VideoClosed;

    /// <summary>Raised with the reason when the video can't be shown.</summary>
    event Action<string> VideoShowFailed;

    void ValidateIntegration();

    void Init(string appKey);

    void OnApplicationPause(bool isPaused);

    bool IsRewardedVideoAvailable();

    /// <summary>
    /// Whether the player has reached the limit of videos for this placement and must wait for the next one.
    /// </summary>
    bool IsPlacementCapped(string placement);

    /// <summary>Returns a description of the placement for the log.</summary>
    string GetPlacementInfo(string placement);

    /// <param name="placement">Where in the game the video is offered; may be empty.</param>
    void ShowRewardedVideo(string placement);
}
