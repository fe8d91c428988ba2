using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>
/// Fades everything on its node and below. It can also switch off the controls there and let touches through.
/// </summary>
public sealed class AlphaGroup : Component, IDrawScope
{
    private float _alpha = 1f;

    public float Alpha
    {
        get => _alpha;
        set => SetShown(ref _alpha, Math.Clamp(value, 0f, 1f));
    }

    /// <summary>Whether the controls on the node and below it can be used. If not, they still catch touches.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>
    /// Whether the elements on the node and below it catch touches. If not, touches reach what is behind them.
    /// </summary>
    public bool BlocksTouches { get; set; } = true;

    /// <summary>Whether controls on this node can be used, according to all alpha groups on it and above.</summary>
    public static bool AreInteractable(Node? node)
    {
        for (; node != null; node = node.Parent)
        {
            if (node.Get<AlphaGroup>() is { Interactable: false, Enabled: true })
            {
                return false;
            }
        }

        return true;
    }

    public void Apply(ref DrawScope scope) => scope.Alpha *= _alpha;
}
