using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// On a button that a hasty hand mustn't press: one that costs something, or closes what a double click has just opened. It can't be
/// touched until it has been in sight for a moment, and no key presses it.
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
