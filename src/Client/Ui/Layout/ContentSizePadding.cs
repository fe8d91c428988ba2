using Kesh.Engine.Tree;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Ui.Layout;

/// <summary>Keeps a UI element at fixed distances from its anchors, even if other code moves it.</summary>
public sealed class ContentSizePadding : Component, IUpdated
{
    public Padding Padding { get; set; }

    public void Update()
    {
        var rect = Node.Rect!;
        var (min, max) = (new System.Numerics.Vector2(Padding.Left, Padding.Bottom), new System.Numerics.Vector2(-Padding.Right, -Padding.Top));
        if (rect.OffsetMin != min || rect.OffsetMax != max)
        {
            (rect.OffsetMax, rect.OffsetMin) = (max, min);
        }
    }

    protected override void OnEnable() => Update();
}
