using Kesh.Engine.Tweens;

namespace Kesh.Client.Ui;

public static class UiUtils
{
    /// <summary>Stops a tween, if there is one, and returns what it has changed to the first value.</summary>
    public static void StopTweener(ref Tween? tween)
    {
        tween?.KillAtStart();
        tween = null;
    }
}
