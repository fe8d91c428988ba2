namespace Kesh.Client.Platform.Ads;

/// <summary>Finds and plays rewarded videos. Its events come on the main thread.</summary>
public interface IAdMediation
{
    event Action<bool> VideoAvailabilityChanged;

    /// <summary>The player has earned the reward; gives the placement.</summary>
    event Action<string> VideoRewarded;

    /// <summary>The video is over; the player may still look at its last picture.</summary>
    event Action VideoEnded;

    event Action VideoClosed;

    /// <summary>Says why.</summary>
    event Action<string> VideoShowFailed;

    void ValidateIntegration();

    void Init(string appKey);

    void OnApplicationPause(bool isPaused);

    bool IsRewardedVideoAvailable();

    /// <summary>The player has watched all that this placement offers for now.</summary>
    bool IsPlacementCapped(string placement);

    /// <summary>For the log.</summary>
    string GetPlacementInfo(string placement);

    /// <param name="placement">Empty for any.</param>
    void ShowRewardedVideo(string placement);
}
