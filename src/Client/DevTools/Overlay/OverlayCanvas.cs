using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.DevTools.Overlay;

/// <summary>Where developers' marks are drawn: above everything, and nothing there can be touched.</summary>
internal static class OverlayCanvas
{
    private const int Order = short.MaxValue;

    /// <summary>An area that keeps clear of what covers the window.</summary>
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
