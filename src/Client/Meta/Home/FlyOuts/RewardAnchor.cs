using Kesh.Client.Ui.Markup;
using Kesh.Engine.StateMachines;
using Kesh.Engine.Tree;

namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>On a figure: rewards of the type fly there.</summary>
public sealed class RewardAnchor(RewardAnchors anchors) : Component
{
    [Authored]
    public AnchorType Type { get; set; }

    /// <summary>Is drawn above other screens while something flies.</summary>
    [Authored]
    public Node? Root { get; set; }

    protected override void Awake() => anchors.Add(Type, new Anchor(Node.Rect!, Node.Get<Animator>(), Root));
}
