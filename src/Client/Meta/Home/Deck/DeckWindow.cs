/*
 * Hosts a cards view and an emoji view in one window. Opening it hands each view its own scroll
 * area and roles, and then adds the buttons that switch between them. SwitchTab passes control
 * from one view to the other, and closing disposes both.
 */
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Meta.Home.Deck;

/// <summary>The tab of the home screen in which players choose their cards and emoji for battles.</summary>
[UiScreen(ScreenType.Deck)]
public sealed class DeckWindow(DeckCardsTabView cardsTabView, DeckEmojiTab emojiTabView) : SwitchableWindow
{
    /// <summary>The scroll areas of the cards and of the emoji, in this order.</summary>
    [Authored]
    public IReadOnlyList<ScrollArea> ScrollRects { get; set; } = [];

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        // Both views need Init before any tab is selected, because OnActivate and OnDeactivate use
        // the window and config that it stores.
        cardsTabView.Init(this, new DeckTabConfig
        {
            Scroll = ScrollRects[0],
            DeckContainerRole = ContainerRole.Plate,
            AvailableItemsContainerRole = ContainerRole.Items,
            UnavailableItemsContainerRole = ContainerRole.Bottom,
            TabRole = StateRole.Cards,
            DeselectedRole = StateRole.Inactive,
            SelectedRole = StateRole.Ready,
            ReplacingRole = StateRole.Active,
            AllItemsCollectedRole = StateRole.CardsAllCollected,
            DeselectRole = ButtonRole.Deselect,
            PickRole = ButtonRole.Pick,
            PanelRole = ObjectRole.Panel,
        });
        // Each role differs from its counterpart for the cards, since both views act on the same
        // window and would otherwise overwrite each other's states and lists.
        emojiTabView.Init(this, new DeckTabConfig
        {
            Scroll = ScrollRects[1],
            DeckContainerRole = ContainerRole.EmojiDeck,
            AvailableItemsContainerRole = ContainerRole.EmojiActive,
            UnavailableItemsContainerRole = ContainerRole.EmojiInactive,
            TabRole = StateRole.Emoji,
            DeselectedRole = StateRole.EmojiDeselected,
            SelectedRole = StateRole.EmojiSelected,
            ReplacingRole = StateRole.EmojiReplacing,
            AllItemsCollectedRole = StateRole.EmojiAllCollected,
            DeselectRole = ButtonRole.ChoiceCancel,
            PickRole = ButtonRole.Enter,
            PanelRole = ObjectRole.EmojiSelector,
        });
        var tabs = AddTabs(SwitchTab, ButtonRole.Cards, ButtonRole.Emoji);
        // Any other context, including null, leaves the choice made by AddTabs.
        if (context is DeckTabType.Emoji)
        {
            tabs.Select(ButtonRole.Emoji);
        }
    }

    protected override void OnTabSwitched(MainMenuTabSwitchData data)
    {
        base.OnTabSwitched(data);
        GetInnerRef(InnerRefRole.Deck)!.SetState(StateRole.Reset);
        // This is also the DeselectedRole of the cards, so it shows them as deselected, but the
        // view's SelectedCell stays set.
        SetState(StateRole.Inactive);
    }

    protected override void OnClose()
    {
        base.OnClose();
        cardsTabView.Dispose();
        emojiTabView.Dispose();
    }

    private void SwitchTab(ButtonRole tab)
    {
        var (old, now) = tab == ButtonRole.Emoji ? ((DeckTabView)cardsTabView, (DeckTabView)emojiTabView) : (emojiTabView, cardsTabView);
        // The old view must give up IsActive first, so that only the new one fills the shared deck
        // buttons and answers swipes.
        old.OnDeactivate();
        now.OnActivate();
        Rect.RebuildLayout();
    }
}
