/*
 * Shows the cards of the active deck, and refills the container when the deck index changes or the
 * cards are updated. Both subscriptions are held by WhileOpened.
 */
using Kesh.Client.App.Player;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Cards;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>The tab with the cards of the active deck.</summary>
[UiScreen(ScreenType.Deck)]
public sealed class DeckWindow(UserInfo userInfo) : SwitchableWindow
{
    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        WhileOpened.Add(userInfo.DeckIndex.Subscribe(_ => ShowCards()));
        WhileOpened.Add(Streams.Subscribe(SyncEvent.CardsUpdated, ShowCards));
    }

    /// <summary>
    /// Reads userInfo.Deck anew on each call, and skips views whose node has no CardView.
    /// </summary>
    private void ShowCards() => GetContainer(ContainerRole.Cards)!.FillWithItems(
        userInfo.Deck.Cards, static (view, card) => view.Node.Get<CardView>()?.SetData(card));
}
