using Kesh.Engine.Tree;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Foundation.Scene;

/// <summary>
/// Fades nodes in and out, with everything below them. The player can touch a node as soon as it starts to appear, but
/// not while it disappears.
/// </summary>
public static class Fading
{
    /// <summary>
    /// Lets a node fade in or out from its current opacity. It is switched off when it has faded out.
    /// </summary>
    /// <param name="seconds">Time in which the node fades. If it is 0, the node appears or disappears at once.</param>
    /// <param name="delay">Time until the node starts to fade, in seconds.</param>
    public static void Fade(this Node node, bool isShown, float seconds, float delay = 0f)
    {
        var look = node.GetOrAdd<AlphaGroup>();
        TweenRunner.Current.Kill(look);
        if (seconds <= 0f || (!isShown && !node.ActiveSelf))
        {
            End();
            return;
        }

        look.Alpha = node.ActiveSelf ? look.Alpha : 0f;
        (node.ActiveSelf, look.BlocksTouches) = (true, isShown);
        Tween.To(() => look.Alpha, value => look.Alpha = value, isShown ? 1f : 0f, seconds).SetDelay(delay).SetTarget(look).OnComplete(End);

        void End()
        {
            // Other code may have switched the node off while it was fading in.
            node.ActiveSelf = isShown && (node.ActiveSelf || seconds <= 0f);
            (look.Alpha, look.BlocksTouches) = (1f, true);
        }
    }

    /// <summary>Lets a node fade in from nothing, even if it is already visible.</summary>
    public static void FadeIn(this Node node, float seconds, float delay = 0f)
    {
        node.GetOrAdd<AlphaGroup>().Alpha = 0f;
        node.Fade(true, seconds, delay);
    }
}
