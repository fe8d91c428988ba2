using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Layout;

namespace Kesh.Client.Foundation.Scene;

public static class LayoutUtils
{
    /// <summary>
    /// Shows or hides a node. A hidden node keeps its place in the layout, can't be used and lets touches through.
    /// </summary>
    public static void SetVisible(this Node node, bool visible)
    {
        var group = node.GetOrAdd<AlphaGroup>();
        group.Interactable = visible;
        group.BlocksTouches = visible;
        group.Alpha = visible ? 1f : 0f;
    }

    /// <summary>Crops a bar from the right, so that the given share of its width stays visible.</summary>
    public static void SetMaskSize(this RectMask mask, float originalWidth, float value) =>
        mask.Insets = mask.Insets with { Z = originalWidth - (originalWidth * value), W = 0f };

    /// <summary>Makes the layout groups in this node and below it run again before the next drawing.</summary>
    public static void MarkLayoutForRebuild(this Node node)
    {
        foreach (var group in GroupsOf(node))
        {
            group.Node.Rect?.MarkForLayout();
        }
    }

    /// <summary>Runs the layout groups in this node and below it at once.</summary>
    public static void ForceRebuildLayout(this Node node)
    {
        foreach (var group in GroupsOf(node))
        {
            group.Node.Rect?.RebuildLayout();
        }
    }

    private static List<LayoutGroup> GroupsOf(Node node)
    {
        var groups = new List<LayoutGroup>();
        node.GetAllInChildren(groups);
        return groups;
    }
}
