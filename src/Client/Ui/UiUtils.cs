using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui;

public static class UiUtils
{
    /// <summary>Stops a tween, if there is one, and puts what it moved back to where it began.</summary>
    public static void StopTweener(ref Tween? tween)
    {
        tween?.KillAtStart();
        tween = null;
    }
}
