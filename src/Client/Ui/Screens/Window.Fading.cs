using Kesh.Client.Ui.Markup;
using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Screens;

/// <content>Fading out after the window has closed.</content>
public partial class Window
{
    /// <summary>
    /// Time in which the window's picture fades out after the window has closed, in seconds. Meanwhile, the player can
    /// already use what is behind it. With 0, the picture disappears at once.
    /// </summary>
    [Authored]
    public float FadeAfterClose { get; set; }

    /// <summary>Time for which the picture stays before it fades out, in seconds.</summary>
    protected float FadeDelay { get; set; }

    /// <summary>
    /// Sets whether the window is drawn in front of all others. Otherwise, the open windows are in front of one that
    /// has just closed.
    /// </summary>
    protected void KeepInFront(bool isInFront)
    {
        var canvas = Node.GetOrAdd<Canvas>();
        (canvas.HasOrder, canvas.Order) = (isInFront, 1);
    }

    private void BeginFading()
    {
        var look = Node.GetOrAdd<AlphaGroup>();
        look.BlocksTouches = false;
        Tween.To(() => look.Alpha, value => look.Alpha = value, 0f, FadeAfterClose).SetDelay(FadeDelay).UseRealTime().SetTarget(look)
            .OnComplete(() => Node.ActiveSelf = false);
    }

    /// <summary>Shows the whole picture again, because the window has opened.</summary>
    private void EndFading()
    {
        if (Node.Get<AlphaGroup>() is { } look && FadeAfterClose > 0f)
        {
            TweenRunner.Current.Kill(look);
            (look.Alpha, look.BlocksTouches) = (1f, true);
        }
    }
}
