using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Protects a button that costs something or can't be taken back from being pressed by accident. The button ignores
/// clicks for half a second after it appears, and keys never press it.
/// </summary>
public sealed class HeldButton : Component
{
    private const float Seconds = 0.5f;

    private int _holds;

    /// <summary>
    /// Makes the button ignore clicks for another half second. Call this when the button gets a new purpose.
    /// </summary>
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
