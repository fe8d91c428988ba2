using Kesh.Client.Ui.Layout;
using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Gestures;

/// <summary>
/// Keeps presses that begin on this element from becoming swipes in wide windows. Players try to drag things sideways
/// there, from one panel to the panel beside it.
/// </summary>
public sealed class SwipeBarrier : Component
{
    public bool IsNeeded => WindowShape.IsWide(Stage.Size);
}
