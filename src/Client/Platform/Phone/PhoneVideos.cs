using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Platform.Ads;
using Kesh.Client.Ui.Screens;

namespace Kesh.Client.Platform.Phone;

/// <summary>How the next videos go.</summary>
public enum VideoCourse
{
    /// <summary>The player decides: three seconds to the end, or the cross.</summary>
    Play,

    /// <summary>Somebody closes it after a second.</summary>
    Close,

    /// <summary>There is none.</summary>
    None,

    /// <summary>It can't be shown.</summary>
    Fail,
}

/// <summary>The phone's rewarded videos: always the same one.</summary>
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
