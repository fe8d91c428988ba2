using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Gestures;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Core.Events;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>Lets the player switch between decks: with a button for each deck, or by swiping over the deck.</summary>
/// <remarks>The window must follow <see cref="UserInfo.DeckIndex"/> to show the cards of the new deck.</remarks>
public sealed class DeckSwitch
{
    private readonly Window _window;
    private readonly UserInfo _userInfo;
    private readonly Func<bool> _mayRespond;

    /// <param name="window">Contains the deck and the buttons. The switch works until this window closes.</param>
    /// <param name="mayRespond">
    /// Returns whether this switch may respond. Several switches can share the buttons and swipes of one window.
    /// </param>
    public DeckSwitch(Window window, UserInfo userInfo, Func<bool> mayRespond)
    {
        (_window, _userInfo, _mayRespond) = (window, userInfo, mayRespond);
        window.WhileOpened.Add(Streams.Subscribe<SwipeData>(UiEvent.Swipe, OnSwipe));
    }

    private int LastDeck => _userInfo.Decks.Count - 1;

    public void UpdateButtons()
    {
        if (!_mayRespond())
        {
            return;
        }

        var chosen = Math.Clamp(_userInfo.DeckIndex.Value, 0, Math.Max(0, LastDeck));
        _window.GetContainer(ContainerRole.DeckButtons)!.FillWithItems(Enumerable.Range(0, _userInfo.Decks.Count), (view, i) =>
        {
            view.SetState(i == chosen ? StateRole.Active : StateRole.Inactive);
            view.SetText(TextRole.Count, i + 1);
            view.OnClick(ButtonRole.Select, () => Select(i));
        });
    }

    private void OnSwipe(SwipeData swipe)
    {
        if (_mayRespond() && swipe.Context == SwipeContext.Deck && _window is not SwitchableWindow { IsLeaving: true })
        {
            Select(_userInfo.DeckIndex.Value + (swipe.Direction == SwipeDirection.FromRightToLeft ? 1 : -1));
        }
    }

    private void Select(int slot)
    {
        if (slot != _userInfo.DeckIndex.Value && slot >= 0 && slot <= LastDeck)
        {
            _userInfo.DeckIndex.Value = slot;
            _window.GetInnerRef(InnerRefRole.Deck)!.SetState(StateRole.AppearRight);
        }
    }
}
