/*
 * Emoji, passed as context when DeckWindow opens, selects the emoji tab.
 */
namespace Kesh.Client.Meta.Home.Deck;

public enum DeckTabType { Cards, Emoji }
