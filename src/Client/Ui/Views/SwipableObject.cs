using Kesh.Engine.Tree;

namespace Kesh.Client.Ui.Views;

public enum SwipeContext { Global, Deck }

/// <summary>Defines what a swipe over this element changes: the tab of the home screen or the deck.</summary>
public sealed class SwipableObject : Component
{
    [Markup.Authored]
    public SwipeContext Context { get; set; }
}
