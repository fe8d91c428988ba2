using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Knows the figures that rewards fly to.</summary>
public sealed class RewardAnchors
{
    private readonly Dictionary<AnchorType, Anchor> _anchors = [];

    /// <summary>The icons fly on it.</summary>
    public UiRect? Root { get; set; }

    /// <summary>A later one of the same type takes its place.</summary>
    public void Add(AnchorType type, Anchor anchor) => _anchors[type] = anchor;

    public Anchor? Get(AnchorType type) => _anchors.GetValueOrDefault(type);
}
