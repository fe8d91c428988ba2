using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui;

public static class UiUtils
{
    /// <summary>Stops a tween, if there is one, and restores the value with which it began.</summary>
    public static void StopTweener(ref Tween? tween)
    {
        tween?.KillAtStart();
        tween = null;
    }
}
