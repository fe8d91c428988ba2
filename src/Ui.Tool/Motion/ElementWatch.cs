using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Ui.Tool.Motion;

/// <summary>
/// Lists elements that blink, jump or change their size at once. Many of them are meant to do so, so this is only a
/// list of what to look at.
/// </summary>
internal sealed class ElementWatch(Stage stage)
{
    /// <summary>Number of frames for which an element must be visible. Otherwise it flickers.</summary>
    private const int LeastFrames = 4;

    /// <summary>Share of the window by which an element may move in one frame.</summary>
    private const float MaxMove = 0.1f;

    /// <summary>Share of its size by which an element may grow or shrink in one frame.</summary>
    private const float MaxGrowth = 0.25f;

    /// <summary>Minimum size of an element that is watched, as a share of the window's height.</summary>
    private const float LeastSize = 0.02f;

    /// <summary>Number of names at the end of an element's path that are listed.</summary>
    private const int Names = 4;

    private readonly List<(int Frame, string Text)> _found = [];
    private Dictionary<Node, Shown> _before = [];
    private Dictionary<Node, Shown> _now = [];

    public void Look(int frame)
    {
        (_before, _now) = (_now, _before);
        _now.Clear();
        Visit(stage.Root, DrawScope.For(stage.Camera?.View ?? Matrix3x2.Identity), frame, isListed: false);
        foreach (var shown in _before.Where(pair => !_now.ContainsKey(pair.Key)).Select(static pair => pair.Value))
        {
            // If the element around it came and went at the same time, it is enough to list that one.
            var length = frame - shown.Since;
            if (length < LeastFrames && shown.Since > 0 && !(shown.Parent is { } parent && _before[parent].Since == shown.Since && !_now.ContainsKey(parent)))
            {
                _found.Add((shown.Since, $"{shown.Name} is visible for {length} frames"));
            }
        }
    }

    /// <summary>Returns a line for each element and frame, in the order of the frames.</summary>
    public List<string> End() =>
        [.. _found.GroupBy(static line => line).OrderBy(static lines => lines.Key.Frame)
            .Select(static lines => $"{FrameRecorder.TimeOf(lines.Key.Frame)}: {lines.Key.Text}{(lines.Count() > 1 ? $" ({lines.Count()} times)" : "")}")];

    /// <summary>Notes the place of each visible element. Returns whether anything inside the node is visible.</summary>
    /// <param name="node">The node, with everything below it.</param>
    /// <param name="scope">How the node's parent is drawn.</param>
    /// <param name="frame">Number of the frame.</param>
    /// <param name="isListed">Whether the list already says this of an element around the node.</param>
    private bool Visit(Node node, DrawScope scope, int frame, bool isListed)
    {
        if (!node.ActiveSelf)
        {
            return false;
        }

        foreach (var component in node.Components)
        {
            if (component is IDrawScope change && component.IsRunning)
            {
                change.Apply(ref scope);
            }
        }

        if (scope.Alpha <= 0.02f)
        {
            return false;
        }

        var box = (node.Rect?.WorldBox ?? new Box(node.WorldPosition, node.WorldPosition)).Transform(scope.View);
        var before = _before.GetValueOrDefault(node);
        var isLarge = box.Size.Y >= LeastSize * stage.Size.Y && before?.Box.Size.Y >= LeastSize * stage.Size.Y;
        var fault = before == null ? null
            : Vector2.Abs(box.Center - before.Box.Center) / stage.Size is var move && Math.Max(move.X, move.Y) > MaxMove ? "jumps"
            : isLarge && Vector2.Abs((box.Size / before.Box.Size) - Vector2.One) is var growth && Math.Max(growth.X, growth.Y) > MaxGrowth ? "changes its size"
            : null;
        var isVisible = false;
        foreach (var component in node.Components)
        {
            isVisible |= component is IDrawn && component.IsRunning && component is not Visual { Opacity: 0f } and not Visual { Color.A: 0 };
        }

        isVisible &= node.Rect == null || IsInside(box, scope.Clip);
        foreach (var child in node.Children)
        {
            isVisible |= Visit(child, scope, frame, isListed || fault != null);
        }

        if (!isVisible)
        {
            return false;
        }

        _now[node] = new Shown(box, before?.Since ?? frame, before?.Name ?? NameOf(node), node.Parent);
        if (fault != null && !isListed)
        {
            _found.Add((frame, $"{NameOf(node)} {fault}"));
        }

        return true;
    }

    /// <summary>Whether a part of the element is inside the window and its clipping area.</summary>
    private bool IsInside(Box box, Vector4 clip)
    {
        var low = Vector2.Max(box.Min, Vector2.Max(Vector2.Zero, new Vector2(clip.X, clip.Y)));
        var high = Vector2.Min(box.Max, Vector2.Min(stage.Size, new Vector2(clip.Z, clip.W)));
        return low.X < high.X && low.Y < high.Y;
    }

    private static string NameOf(Node node) => string.Join('/', node.ToString().Split('/').TakeLast(Names));

    /// <summary>What is known about a visible element.</summary>
    /// <param name="Since">Number of the frame in which it appeared.</param>
    private sealed record Shown(Box Box, int Since, string Name, Node? Parent);
}
