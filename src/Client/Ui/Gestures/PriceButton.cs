using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// On a button that costs something: neither a double click that brings it into sight may buy, nor a key, which is struck too easily.
/// And around a popup, which the second click would close again.
/// </summary>
public sealed class PriceButton : Component
{
    /// <summary>So long a price shows before it can be touched.</summary>
    private const float Seconds = 0.5f;

    private int _holds;

    /// <summary>It shows something else now.</summary>
    public void Hold() => HoldOnce().Forget("#ui# A price that has just come");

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
