using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Content;
using Kesh.Content.Adventure;
using Kesh.Core.Events;

namespace Kesh.Client.Battle.Match.Adventure;

/// <summary>
/// The decks and modifiers that the player can choose from before a run. They stay the same until a run begins or the
/// player pays for other ones, even if the game restarts.
/// </summary>
public sealed class StartOffers(AdventureManager manager, UserInfo userInfo, Storage storage)
{
    private PrefsData Prefs => userInfo.PrefsData;

    /// <summary>
    /// Returns a function that returns the waiting decks when it is called for the first time, and new ones after that.
    /// </summary>
    public Func<List<DeckInfo>> OfferDecks() => Offer(FindDecks, DrawDecks);

    /// <summary>Like <see cref="OfferDecks"/>, but for modifiers.</summary>
    public Func<List<ModifierData>> OfferModifiers() => Offer(FindModifiers, DrawModifiers);

    /// <summary>Called when a run begins. The next run gets new decks and modifiers.</summary>
    public void Clear()
    {
        Prefs.OfferedDecks.Clear();
        Prefs.OfferedModifiers.Clear();
        Streams.Raise(UiEvent.SaveUserPrefs);
    }

    private static Func<List<T>> Offer<T>(Func<List<T?>> find, Func<List<T>> draw)
        where T : class
    {
        var isFirst = true;
        return () =>
        {
            var waiting = isFirst ? find() : [];
            isFirst = false;

            // Draw new ones if any is missing, for example because authors have removed one of its cards.
            return waiting.Count > 0 && !waiting.Contains(null) ? waiting.ConvertAll(static item => item!) : draw();
        };
    }

    /// <summary>
    /// Returns the waiting decks, with null for each deck that contains a card which the player doesn't have. Returns
    /// an empty list if the decks belong to another player, who may have had fewer cards.
    /// </summary>
    private List<DeckInfo?> FindDecks() => Prefs.OfferedDecksOf != userInfo.Id.Value ? [] : Prefs.OfferedDecks.ConvertAll(ids =>
    {
        var deck = new DeckInfo();
        deck.Cards.AddRange(ids.Select(id => userInfo.AvailCards.FirstOrDefault(card => card.CardId == id)).OfType<CardInfo>());
        return deck.Cards.Count == ids.Count ? deck : null;
    });

    private List<DeckInfo> DrawDecks()
    {
        var decks = manager.GenerateDecks(userInfo.AvailCards, null);
        Prefs.OfferedDecks = decks.ConvertAll(static deck => deck.Cards.ConvertAll(static card => card.CardId));
        Prefs.OfferedDecksOf = userInfo.Id.Value;
        Streams.Raise(UiEvent.SaveUserPrefs);
        return decks;
    }

    private List<ModifierData?> FindModifiers() => Prefs.OfferedModifiers.ConvertAll(id =>
        storage.AdventureModifiers.GetValueOrDefault(id) is { CanBeStarting: true, Ranks.Count: > 0 } modifier
            ? AdventureManager.GetFirstRank(modifier) : null);

    private List<ModifierData> DrawModifiers()
    {
        var modifiers = manager.GenerateModifiers(onStart: true);
        Prefs.OfferedModifiers = modifiers.ConvertAll(static offer => offer.Modifier.Id);
        Streams.Raise(UiEvent.SaveUserPrefs);
        return modifiers;
    }
}
