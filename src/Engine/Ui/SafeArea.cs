using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// Makes its node fill the part of the window that nothing covers. The node's parent has to fill the window.
/// </summary>
public sealed class SafeArea : Component
{
    protected override void OnEnable()
    {
        Stage.Resized += Fit;
        Fit();
    }

    protected override void OnDisable() => Node.LastStage!.Resized -= Fit;

    private void Fit()
    {
        if (Node.Rect is { } rect)
        {
            var safe = Stage.SafeArea;
            rect.AnchorMin = safe.Min / Stage.Size;
            rect.AnchorMax = safe.Max / Stage.Size;
            (rect.OffsetMin, rect.OffsetMax) = (default, default);
        }
    }
}
