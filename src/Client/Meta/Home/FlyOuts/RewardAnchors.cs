using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>
/// The places on the screen to which rewards fly, such as the amount of the player's gold. Each
/// <see cref="RewardAnchor"/> adds its own.
/// </summary>
public sealed class RewardAnchors
{
    private readonly Dictionary<AnchorType, Anchor> _anchors = [];

    /// <summary>Parent of the flying icons; null in scenes where rewards don't fly.</summary>
    public UiRect? Root { get; set; }

    /// <summary>Adds an anchor. It replaces an earlier one of the same type.</summary>
    public void Add(AnchorType type, Anchor anchor) => _anchors[type] = anchor;

    public Anchor? Get(AnchorType type) => _anchors.GetValueOrDefault(type);
}
