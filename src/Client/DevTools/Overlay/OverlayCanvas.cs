using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.DevTools.Overlay;

/// <summary>Creates canvases that show information for developers above the game.</summary>
internal static class OverlayCanvas
{
    private const int Order = short.MaxValue;

    /// <summary>
    /// Creates a canvas and returns the node for its content. This node leaves out parts of the screen that something
    /// covers, for example a notch.
    /// </summary>
    public static Node Create(string name, Node parent)
    {
        var rect = UiRect.Create(name, parent);
        if (parent.Rect != null)
        {
            rect.Stretch();
        }

        var canvas = rect.Node.Add(new Canvas { Order = Order }).Node;
        var area = UiRect.Create("Safe", canvas).Stretch().Node;
        area.Add(new SafeArea());
        return area;
    }
}
