using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <summary>What happens when the player wants to watch a rewarded video. Testers choose this in the console.</summary>
public enum VideoCourse
{
    /// <summary>The video runs for three seconds, unless the player closes it earlier.</summary>
    Play,

    /// <summary>The video closes after one second, before its end.</summary>
    Close,

    /// <summary>No video is available.</summary>
    None,

    /// <summary>The video can't be shown.</summary>
    Fail,
}

/// <summary>Plays the phone's rewarded videos. It is always the same video.</summary>
public sealed class PhoneVideos(Tweaks tweaks) : IAdMediation
{
    private const float EarlyEnd = 1f;

    public event Action<bool>? VideoAvailabilityChanged;

    public event Action<string>? VideoRewarded;

    public event Action? VideoEnded;

    public event Action? VideoClosed;

    public event Action<string>? VideoShowFailed;

    public VideoCourse Course
    {
        get;
        set
        {
            field = value;
            VideoAvailabilityChanged?.Invoke(IsRewardedVideoAvailable());
        }
    }

    public void ValidateIntegration()
    {
    }

    public void Init(string appKey) => VideoAvailabilityChanged?.Invoke(IsRewardedVideoAvailable());

    public void OnApplicationPause(bool isPaused)
    {
    }

    public bool IsRewardedVideoAvailable() => Course != VideoCourse.None;

    public bool IsPlacementCapped(string placement) => false;

    public string GetPlacementInfo(string placement) => "";

    public void ShowRewardedVideo(string placement)
    {
        if (Course == VideoCourse.Fail || tweaks.EmulateDisconnect.Value)
        {
            VideoShowFailed?.Invoke("The video can't be shown");
            return;
        }

        ScreenType.VideoStub.Open(new VideoShow
        {
            Length = Course == VideoCourse.Close ? EarlyEnd : VideoStubWindow.Seconds,
            OnEnded = () =>
            {
                VideoRewarded?.Invoke(placement);
                VideoEnded?.Invoke();
            },
            OnClosed = () => VideoClosed?.Invoke(),
        });
    }
}
