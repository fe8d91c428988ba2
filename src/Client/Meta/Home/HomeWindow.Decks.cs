using Kesh.Client.App.Gestures;
using Kesh.Client.App.Player;
using Kesh.Client.Ui.Cards;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Meta.Home;

/// <content>The decks, and the cards of the active one.</content>
public sealed partial class HomeWindow
{
    /// <summary>Copies of the cards that show.</summary>
    private readonly List<CardInfo> _plateCards = [];

    private int LastDeck => userInfo.Decks.Count - 1;

    private void UpdateDecks()
    {
        var active = Math.Clamp(userInfo.DeckIndex.Value, 0, Math.Max(0, LastDeck));
        GetContainer(ContainerRole.DeckButtons)!.FillWithItems(Enumerable.Range(0, userInfo.Decks.Count), (view, i) =>
        {
            view.SetState(i == active ? StateRole.Active : StateRole.Inactive);
            view.SetText(TextRole.Count, i + 1);
            view.OnClick(ButtonRole.Select, () => SelectDeck(i));
        });
        UpdatePlate();
    }

    private void SelectDeck(int slot)
    {
        if (slot != userInfo.DeckIndex.Value && slot >= 0 && slot <= LastDeck)
        {
            userInfo.DeckIndex.Value = slot;
            DeckView.SetState(StateRole.AppearRight);
        }
    }

    private void OnDeckSwipe(SwipeData swipe)
    {
        if (!IsLeaving && swipe.Context == SwipeContext.Deck)
        {
            SelectDeck(userInfo.DeckIndex.Value + (swipe.Direction == SwipeDirection.FromRightToLeft ? 1 : -1));
        }
    }

    /// <summary>The plate is filled from its end.</summary>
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
