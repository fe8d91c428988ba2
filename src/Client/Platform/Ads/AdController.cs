/*
 * Takes play requests from the PlayVideoAd stream, passes them to the mediation one at a time and
 * turns its events into a callback of the request. OnPlayVideoAd stores the request in _ctx; the
 * end, close and failure handlers settle it through Answer, while Finish undoes what the start
 * changed. Answering and finishing are separate because a reward can be reported while the video
 * is still on screen. Availability takes its own path, through a delay, into appContext.IsAdAvail.
 */
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Ads;

/// <summary>Plays rewarded videos for all windows that offer them. The game's music is off during a video.</summary>
public sealed class AdController(AppContext appContext, UserInfo userInfo, IAdMediation mediation, DB facts) : IInitializable, IDisposable
{
    /// <summary>
    /// Delay before a newly reported video counts as available, in seconds. If the video is withdrawn during this time,
    /// it never counts.
    /// </summary>
    private const float AvailabilityDelay = 2f;

    private readonly CompositeDisposable _disposable = [];
    private CancellationTokenSource _availability = new();
    /// <summary>
    /// The request that still needs an answer. Null once it is answered, even if its video is still
    /// on screen.
    /// </summary>
    private VideoAdContext? _ctx;
    private bool _isShowing;
    private bool _isMusicOn;
    private bool _isRewarded;

    public void Initialize()
    {
        Log.Info("#video# AdController::Initialize");
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<bool>(UiEvent.AppPausedChanged, mediation.OnApplicationPause),
            Streams.Subscribe<VideoAdContext>(UiEvent.PlayVideoAd, OnPlayVideoAd));
        Log.Info("#video# Validate the integration");
        mediation.ValidateIntegration();
        Log.Info("#video# Subscribe to the events");
        // The handlers are attached before Init, so events raised during that call aren't missed.
        mediation.VideoAvailabilityChanged += OnAvailabilityChanged;
        mediation.VideoRewarded += OnRewarded;
        mediation.VideoEnded += OnEnded;
        mediation.VideoClosed += OnClosed;
        mediation.VideoShowFailed += OnShowFailed;
        Log.Info("#video# Initialise the mediation");
        mediation.Init(facts.GetFirst<BuildSettings>().Flavour?.PlatformConf.AdMediationKey ?? "");
    }

    public void Dispose()
    {
        _disposable.Dispose();
        _availability.Cancel();
        mediation.VideoAvailabilityChanged -= OnAvailabilityChanged;
        mediation.VideoRewarded -= OnRewarded;
        mediation.VideoEnded -= OnEnded;
        mediation.VideoClosed -= OnClosed;
        mediation.VideoShowFailed -= OnShowFailed;
        RestoreMusic();
    }

    private void OnAvailabilityChanged(bool isAvailable)
    {
        // Each report ends the wait of the one before. If a video is available at 0 s and
        // withdrawn at 1 s, the wait of 2 s is cancelled and only false is set.
        _availability.Cancel();
        _availability = new CancellationTokenSource();
        if (isAvailable)
        {
            SetAvailableLater(_availability.Token).Forget("#video# Waiting for a video");
        }
        else
        {
            SetAvailable(false);
        }
    }

    private async Task SetAvailableLater(CancellationToken stop)
    {
        await Waits.WaitSecondsRealtime(AvailabilityDelay, stop);
        SetAvailable(true);
    }

    private void SetAvailable(bool isAvailable)
    {
        appContext.IsAdAvail.Value = isAvailable;
        Log.Info($"#video# _isAdAvail = {isAvailable}");
    }

    private void OnPlayVideoAd(VideoAdContext context)
    {
        if (_isShowing)
        {
            Log.Warning($"#video# A video runs already: none for {context.PlacementName}");
            // Answered directly, because _ctx may still hold the request of the running video and
            // must stay untouched.
            context.OnError?.Invoke(context.PlacementName);
            return;
        }

        _ctx = context;
        _isRewarded = false;
        var placement = context.PlacementName;
        var isAvailable = mediation.IsRewardedVideoAvailable();
        var isCapped = placement.Length > 0 && mediation.IsPlacementCapped(placement);
        Log.Info(
            $"#video# Try to show video PlacementName : {placement}, {isCapped} {isAvailable} {mediation.GetPlacementInfo(placement)}");
        if (isCapped || !isAvailable)
        {
            _ctx = null;
            context.OnNotAvailable?.Invoke(placement);
            return;
        }

        // Set before the mediation is called, so that a failure reported from within that call
        // still restores the music and closes the splash screen.
        _isShowing = true;
        _isMusicOn = userInfo.IsMusicOn.Value;
        userInfo.IsMusicOn.Value = false;
        ScreenType.LoadingSplashScreen.Open();
        mediation.ShowRewardedVideo(placement);
    }

    private void OnRewarded(string placement) => _isRewarded = true;

    /// <summary>
    /// Answers early if the reward came before the end; the music and the splash screen still wait
    /// for the close. If the reward comes after the end, OnClosed answers.
    /// </summary>
    private void OnEnded()
    {
        if (_isRewarded)
        {
            _isRewarded = false;
            Answer(static context => context.OnRewarded);
        }
    }

    private void OnClosed()
    {
        var isRewarded = _isRewarded;
        _isRewarded = false;
        // Finishing first lets the callback request another video at once, because _isShowing is
        // already false.
        Finish();

        // If the player already got the reward at the end of the video, the request has been answered and nothing
        // happens here.
        Answer(context => isRewarded ? context.OnRewarded : context.OnCanceled);
    }

    private void OnShowFailed(string error)
    {
        Log.Warning($"#video# {error}");
        Finish();
        Answer(static context => context.OnError);
    }

    private void Answer(Func<VideoAdContext, Action<string>?> callback)
    {
        if (_ctx is { } context)
        {
            // Cleared before the callback runs, so a new request made inside it isn't wiped, and a
            // second Answer finds nothing to do.
            _ctx = null;
            callback(context)?.Invoke(context.PlacementName);
        }
    }

    private void Finish()
    {
        if (_isShowing)
        {
            RestoreMusic();
            ScreenType.LoadingSplashScreen.Close();
        }
    }

    /// <summary>
    /// Clears _isShowing as well, so a repeated call can't overwrite a music setting that the
    /// player has changed since.
    /// </summary>
    private void RestoreMusic()
    {
        if (_isShowing)
        {
            _isShowing = false;
            userInfo.IsMusicOn.Value = _isMusicOn;
        }
    }
}
