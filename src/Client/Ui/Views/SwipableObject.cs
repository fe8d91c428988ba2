using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Views;

public enum SwipeContext { Global, Deck }

/// <summary>Defines what a swipe over this element is meant for.</summary>
public sealed class SwipableObject : Component
{
    [Markup.Authored]
    public SwipeContext Context { get; set; }
}
