using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Engine.Ui;

/// <summary>Fades everything on its node and below, and says whether it can be used and touched.</summary>
public sealed class AlphaGroup : Component, IDrawScope
{
    private float _alpha = 1f;

    public float Alpha
    {
        get => _alpha;
        set => SetShown(ref _alpha, Math.Clamp(value, 0f, 1f));
    }

    /// <summary>False switches the controls off; they still catch touches.</summary>
    public bool Interactable { get; set; } = true;

    /// <summary>False lets touches through to what lies behind.</summary>
    public bool BlocksTouches { get; set; } = true;

    /// <summary>Whether all groups from this node up let controls be used.</summary>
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
