using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>A place on the screen to which rewards fly, such as the amount of the player's gold.</summary>
/// <param name="target">The place where icons land.</param>
/// <param name="animator">Plays an animation for each icon that lands.</param>
/// <param name="root">Element that is drawn above other windows while icons fly.</param>
public sealed class Anchor(UiRect target, Animator? animator, Node? root)
{
    public const int PRIORITY_ORDER = 10;

    private Canvas? _canvas;

    public UiRect Target => target;

    public void PushUp()
    {
        if (root is not { IsDestroyed: false })
        {
            return;
        }

        _canvas ??= root.GetOrAdd<Canvas>();
        (_canvas.HasOrder, _canvas.Order) = (true, PRIORITY_ORDER);
    }

    public void PushDown()
    {
        _canvas?.Destroy();
        _canvas = null;
    }

    public void Trigger() => animator?.SetTrigger("HitTrigger");
}
