/*
 * Connects the deck buttons and the shown items with UserInfo.DeckIndex. A chosen slot goes
 * through SelectDeck, which writes the index, and the subscription made in Init answers the change
 * by refreshing the tab.
 */
using Kesh.Client.App.Gestures;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Meta.Home.Deck;

/// <content>The choice between several decks.</content>
public abstract partial class DeckTabView
{
    private int LastDeck => userInfo.Decks.Count - 1;

    /// <summary>Both tabs share the buttons: who is in front fills them.</summary>
    private void UpdateDecks()
    {
        if (IsActive)
        {
            // Without decks LastDeck is -1, and Math.Clamp throws when its maximum is below its
            // minimum, so the maximum is held at 0.
            var current = Math.Clamp(userInfo.DeckIndex.Value, 0, Math.Max(0, LastDeck));
            Window.GetContainer(ContainerRole.DeckButtons)!.FillWithItems(Enumerable.Range(0, userInfo.Decks.Count), (view, i) =>
            {
                view.SetState(i == current ? StateRole.Active : StateRole.Inactive);
                view.SetText(TextRole.Count, i + 1);
                view.OnClick(ButtonRole.Select, () => SelectDeck(i));
            });
        }

        UpdateView();
    }

    private void OnSwipe(SwipeData swipe)
    {
        if (IsActive && swipe.Context == SwipeContext.Deck && Window is not SwitchableWindow { IsLeaving: true })
        {
            SelectDeck(userInfo.DeckIndex.Value + (swipe.Direction == SwipeDirection.FromRightToLeft ? 1 : -1));
        }
    }

    private void SelectDeck(int slot)
    {
        // Stops at both ends instead of wrapping: with three decks, a step from index 2 to 3 does
        // nothing.
        if (slot != userInfo.DeckIndex.Value && slot >= 0 && slot <= LastDeck)
        {
            userInfo.DeckIndex.Value = slot;
            Window.GetInnerRef(InnerRefRole.Deck)!.SetState(StateRole.AppearRight);
        }
    }
}
