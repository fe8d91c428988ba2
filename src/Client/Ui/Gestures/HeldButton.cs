using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Put on a button that costs something. It can't be touched until it has been in sight for a moment, not even by a click that follows one
/// in another place, and no key presses it.
/// </summary>
public sealed class HeldButton : Component
{
    private const float Seconds = 0.5f;

    private int _holds;

    /// <summary>It shows something else now.</summary>
    public void Hold() => HoldOnce().Forget("#ui# A button that has just come");

    protected override void OnAttached() => Node.GetOrAdd<AlphaGroup>();

    protected override void OnEnable() => Hold();

    private async Task HoldOnce()
    {
        var (group, hold) = (Node.Get<AlphaGroup>()!, ++_holds);
        group.Interactable = false;
        await Waits.WaitSecondsRealtime(Seconds);
        if (_holds == hold)
        {
            group.Interactable = true;
        }
    }
}
