/*
 * Lets one tab implementation drive different elements: DeckWindow fills one instance for cards
 * and one for emoji, and DeckTabView reads it through Config after Init.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>Tells a tab which elements of the deck window it uses.</summary>
public sealed record DeckTabConfig
{
    public required ScrollArea Scroll { get; init; }

    public required ContainerRole DeckContainerRole { get; init; }

    public required ContainerRole AvailableItemsContainerRole { get; init; }

    public required ContainerRole UnavailableItemsContainerRole { get; init; }

    public required StateRole TabRole { get; init; }

    /// <summary>
    /// ShowDeselected sets this state at the end of each view refresh too, not just on cancel.
    /// </summary>
    public required StateRole DeselectedRole { get; init; }

    public required StateRole SelectedRole { get; init; }

    public required StateRole ReplacingRole { get; init; }

    /// <summary>
    /// Set only while the list of unavailable items is empty.
    /// </summary>
    public required StateRole AllItemsCollectedRole { get; init; }

    public required ButtonRole DeselectRole { get; init; }

    public required ButtonRole PickRole { get; init; }

    /// <summary>The frame around the selected item.</summary>
    public required ObjectRole PanelRole { get; init; }
}
