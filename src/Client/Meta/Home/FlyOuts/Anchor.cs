using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>A figure that rewards fly to.</summary>
/// <param name="target">Where they land.</param>
/// <param name="animator">Is told of each one that lands.</param>
/// <param name="root">Is drawn above other screens meanwhile.</param>
public sealed class Anchor(UiRect target, Animator? animator, Node? root)
{
    private const int PRIORITY_ORDER = 10;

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
