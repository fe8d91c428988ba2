using Kesh.Client.Meta.Home.Deck;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Home;

/// <content>The player's decks and the cards of the active one.</content>
public sealed partial class HomeWindow
{
    /// <summary>Copies of the cards that are shown, to notice changes.</summary>
    private readonly List<CardInfo> _plateCards = [];

    private DeckSwitch _decks = null!;

    private void UpdateDecks()
    {
        _decks.UpdateButtons();
        UpdatePlate();
    }

    /// <summary>Fills the deck in reverse order, starting with the last card.</summary>
    private void UpdatePlate()
    {
        var cards = userInfo.Deck.Cards;
        if (_plateCards.Count > 0 && ShowsAlready(cards))
        {
            return;
        }

        _plateCards.Clear();
        _plateCards.AddRange(cards.Select(static card => card.Clone()));
        GetContainer(ContainerRole.Plate)!.FillWithItems(cards.AsEnumerable().Reverse(), (view, card) =>
        {
            if (userInfo.FindCard(card.CardId) is { } owned)
            {
                view.SetState(StateRole.Small);
                view.Node.Get<CardView>()?.SetData(owned);
            }
        });
    }

    private bool ShowsAlready(List<CardInfo> cards)
    {
        if (cards.Count != _plateCards.Count)
        {
            return false;
        }

        for (var i = 0; i < cards.Count; i++)
        {
            var (now, shown) = (cards[i], _plateCards[i]);
            if ((now.CardId, now.Count, now.LevelIndex) != (shown.CardId, shown.Count, shown.LevelIndex))
            {
                return false;
            }
        }

        return true;
    }
}
