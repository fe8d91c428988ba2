using System.Numerics;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Engine.Clips;

/// <summary>Sets a property that consists of one or more numbers.</summary>
internal delegate void ClipSetter(ReadOnlySpan<float> value);

/// <summary>
/// A node's property that an animation can change. Positions of UI elements are relative to their anchors.
/// </summary>
/// <param name="Width">How many numbers the property consists of.</param>
/// <param name="Bind">
/// Returns a setter for the property on a node, or null if the node doesn't have the property.
/// </param>
internal sealed record ClipProperty(int Width, Func<Node, ClipSetter?> Bind)
{
    private static readonly Dictionary<string, ClipProperty> All = new()
    {
        ["position"] = new(2, node => node.Rect is { } rect
            ? v => rect.AnchoredPosition = new Vector2(v[0], v[1])
            : v => node.LocalPosition = new Vector2(v[0], v[1])),
        ["x"] = new(1, node => node.Rect is { } rect
            ? v => rect.AnchoredPosition = rect.AnchoredPosition with { X = v[0] }
            : v => node.LocalPosition = node.LocalPosition with { X = v[0] }),
        ["y"] = new(1, node => node.Rect is { } rect
            ? v => rect.AnchoredPosition = rect.AnchoredPosition with { Y = v[0] }
            : v => node.LocalPosition = node.LocalPosition with { Y = v[0] }),
        ["rotation"] = new(1, node => v => node.LocalRotation = v[0]),
        ["scale"] = new(2, node => v => node.LocalScale = new Vector2(v[0], v[1])),
        ["active"] = new(1, node => v => node.ActiveSelf = v[0] >= 0.5f),
        ["alpha"] = new(1, BindAlpha),
        ["color"] = new(4, node => node.Get<Visual>() is { } visual ? v => visual.Color = ToColor(v) : null),
        ["fill"] = new(1, node => node.Get<Visual>() is { } visual ? v => visual.FillPhase = v[0] : null),
        ["size"] = new(2, node => node.Rect is { } rect ? v => rect.Size = new Vector2(v[0], v[1]) : null),
    };

    /// <exception cref="FormatException">There is no such property. The message lists all that exist.</exception>
    public static ClipProperty Find(string name) => All.TryGetValue(name, out var property)
        ? property
        : throw new FormatException($"there is no such property; there are {string.Join(", ", All.Keys)}");

    /// <summary>
    /// Returns a setter for the opacity. On a UI element or a node with an <see cref="AlphaGroup"/>, it also applies to
    /// everything below.
    /// </summary>
    private static ClipSetter? BindAlpha(Node node)
    {
        if ((node.Rect != null ? node.GetOrAdd<AlphaGroup>() : node.Get<AlphaGroup>()) is { } group)
        {
            return v => group.Alpha = v[0];
        }

        return node.Get<Visual>() is { } visual ? v => visual.Opacity = v[0] : null;
    }

    /// <summary>Converts four numbers from 0 to 1: red, green, blue and alpha.</summary>
    private static Rgba ToColor(ReadOnlySpan<float> v)
    {
        return new Rgba(Channel(v[0]), Channel(v[1]), Channel(v[2]), Channel(v[3]));

        static byte Channel(float value) => (byte)Math.Clamp(MathF.Round(value * 255f), 0f, 255f);
    }
}
