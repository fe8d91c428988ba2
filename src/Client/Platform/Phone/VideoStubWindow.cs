using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Platform.Phone;

/// <summary>Plays a short animation in place of an advertisement.</summary>
[UiScreen(ScreenType.VideoStub)]
public sealed class VideoStubWindow : Window
{
    public const float Seconds = 3f;

    /// <summary>
    /// Time for which the last picture is shown, in seconds. This picture tells the player that the video has ended.
    /// </summary>
    private const float LastPictureSeconds = 1.2f;

    protected override bool AnswersAtSceneEnd => true;

    public override bool IsTappedThrough => true;

    protected override void OnOpen(object? context)
    {
        var show = context as VideoShow ?? new VideoShow();
        WhileOpened.Add(GetButton(ButtonRole.Exit)!.Subscribe(CloseSelf));
        OnAfterClose = show.OnClosed;
        Play(show).Forget("#video# The video");
    }

    private async Task Play(VideoShow show)
    {
        var closed = Closed;
        SetState(StateRole.Watchable).Forget("#video# The picture");
        await Waits.WaitSecondsRealtime(Math.Min(Seconds, show.Length), closed);
        if (show.Length >= Seconds)
        {
            SetState(StateRole.Watched).Forget("#video# The last picture");
            show.OnEnded?.Invoke();
            await Waits.WaitSecondsRealtime(LastPictureSeconds, closed);
        }

        CloseSelf();
    }
}
