using Kesh.Client.Foundation.Assets;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Core.Events;
using Kesh.Engine.Video;
using R3;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <content>The video that shows what the card can do.</content>
public sealed partial class CardWindow
{
    private bool _isVideoExpanded;

    private VideoPlayer VideoPlayer => GetVideoPlayer(VideoPlayerRole.AbilityVideo)!;

    /// <summary>Marks the video as seen when it begins, and stops it while the game's window is minimized.</summary>
    private void FollowFocus()
    {
        VideoPlayer.Began += MarkAsSeen;
        WhileOpened.Add(Disposable.Create(this, static window => window.VideoPlayer.Began -= window.MarkAsSeen));
        WhileOpened.Add(Streams.Subscribe<bool>(UiEvent.AppFocusChanged, SetWatched));
        WhileOpened.Add(Streams.Subscribe<bool>(UiEvent.AppPausedChanged, isPaused => SetWatched(!isPaused)));
    }

    private void SetWatched(bool isWatched)
    {
        if (_isVideoExpanded && isWatched)
        {
            UpdateVideoExpanded();
        }
        else if (_isVideoExpanded)
        {
            VideoPlayer.Stop();
        }
    }

    /// <summary>
    /// Shows and plays the card's video if the player hasn't seen it yet, or if they have left the videos expanded.
    /// </summary>
    private void ShowVideo()
    {
        _isVideoExpanded = userInfo.GetCardVideoExpanded(_cardProto.Id);
        if (_cardProto.VideoClip == "" || ResourceManagerExt.LoadResource<VideoClip>(_cardProto.VideoClip) is not { } clip)
        {
            _isVideoExpanded = false;
            SetState(StateRole.DisableVideo);
            return;
        }

        VideoPlayer.Clip = clip;
        VideoPlayer.Node.GetOrAdd<FilmedCard>().Card = _cardData;
        UpdateVideoExpanded();
    }

    /// <summary>
    /// Called when the video becomes visible. This can take a moment, because its pictures may have to be loaded first.
    /// </summary>
    private void MarkAsSeen() => userInfo.MarkAsViewedVideo(_cardProto.Id, true);

    private void UpdateVideoExpanded()
    {
        SetState(_isVideoExpanded ? StateRole.ShowVideo : StateRole.HideVideo);
        if (_isVideoExpanded)
        {
            VideoPlayer.Play();
        }
        else
        {
            VideoPlayer.Stop();
        }
    }

    private void OnVideoClick()
    {
        _isVideoExpanded = !_isVideoExpanded;
        UpdateVideoExpanded();
        userInfo.SetCardVideoExpanded(_isVideoExpanded);
    }
}
