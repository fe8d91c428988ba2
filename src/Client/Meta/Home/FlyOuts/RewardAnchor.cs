using Kesh.Client.Ui.Markup;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>Marks an element, such as the amount of the player's gold, as a place to which rewards fly.</summary>
public sealed class RewardAnchor(RewardAnchors anchors) : Component
{
    [Authored]
    public AnchorType Type { get; set; }

    /// <summary>Element that is drawn above other windows while rewards fly.</summary>
    [Authored]
    public Node? Root { get; set; }

    protected override void Awake() => anchors.Add(Type, new Anchor(Node.Rect!, Node.Get<Animator>(), Root));
}
