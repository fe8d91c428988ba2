/*
 * Fills a special chest's window from the drop entry that matches the player's league. OnOpen
 * finds the entry and hands it to FillRewards, which spreads money, bonuses and cards over one or
 * two rows; afterwards it fills the chest itself and connects the two info buttons. FillRewards is
 * virtual, so a derived window can lay out the rewards differently and keep the rest. Derived
 * windows that override OnOpen must call this one first if they rely on what it has filled.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content.Economy;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Bank.Chests;

/// <summary>
/// Base of the windows that sell special chests. Shows what the chest can contain in the player's league.
/// </summary>
// The states below belong to the info bubbles that these windows open, not to the windows themselves.
[MayLack(StateRole.ArrowBottom, StateRole.ArrowLeft, StateRole.ArrowRight)]
public abstract class ComplexLootboxWindow(UserInfo userInfo, FeatureNotice notice) : LootboxPurchasableWindow(userInfo, notice)
{
    /// <summary>
    /// Up to this number of money and card rewards share one row. If there are more, the cards get a row of their own.
    /// </summary>
    private const int REWARDS_ROW_CAPACITY = 3;

    /// <summary>The windows in which players buy the bank's chests.</summary>
    public static readonly ScreenType[] LootboxScreens =
    [
        ScreenType.Lootbox, ScreenType.ReplacementChestPurchasePopup, ScreenType.ChoiceChestPurchasePopup,
        ScreenType.LuckChestPurchasePopup, ScreenType.KeysChestPurchasePopup,
    ];

    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        var league = Storage.FindMyLeague(UserInfo);
        SetText(TextRole.CurrentLeague, league?.Title);
        // Without a chest in the context, only the league title is set here, and the info buttons
        // get no handlers from this method.
        if (LootboxContext.Lootbox is not { } chest)
        {
            return;
        }

        SetText(TextRole.Title, chest.Title);
        // Stays null when the chest has no entry for the league. The reward rows are then left
        // unfilled, and the percentage bubble below opens with null rewards.
        var drop = chest.DropCards.Find(line => line.LeagueId == league);
        if (drop != null)
        {
            FillRewards(drop);
        }

        chest.FillView(Refs, isOpened: false);
        SetState(StateRole.ForceRebuildRows, quietly: true);
        OnClick(ButtonRole.Info, () => new SimpleInfoBubbleContext
        {
            Text = chest.Hint?.Title,
            States = [StateRole.ArrowBottom, StateRole.ArrowRight],
            Anchor = GetObject(ObjectRole.BubbleAnchor)?.Rect,
        }.Open());
        OnClick(ButtonRole.MoreInfo, () => new SimpleInfoBubbleContext
        {
            Screen = ScreenType.PercentageInfoBubble,
            States = [StateRole.ArrowBottom, StateRole.ArrowLeft],
            Anchor = GetObject(ObjectRole.BubbleAnchor1)?.Rect,
            Rewards = drop,
        }.Open());
    }

    protected override void SetPriceIcon(MoneyType moneyType) => SetImage(ImageRole.Icon, moneyType.Image);

    protected override void SetMoneyEnoughState(bool isEnough) =>
        SetState(isEnough ? StateRole.PurchasePossible : StateRole.PurchaseImpossible);

    protected virtual void FillRewards(Lootboxes.StructDropCards drop)
    {
        // One money reward and two cards make 3 and share the row; two and two make 4, so the
        // cards move to the second row. Bonuses don't count here, though they go into the first
        // row.
        var isOneRow = drop.Money.Count + drop.Cards.Count <= REWARDS_ROW_CAPACITY;
        SetState(isOneRow ? StateRole.HideSecondRow : StateRole.ShowSecondRow, quietly: true);
        var first = GetContainer(ContainerRole.FirstItemsRow)!;
        first.FillWithItems(drop.Money, static (view, money) => FillMoney(view, money.Data.MoneyType, money.Data.Money));
        // Must follow the money: that call fills the row afresh, while keepItems adds the bonuses
        // to what is there. The cards below are added in the same way when they share this row.
        first.FillWithItems(drop.Bonus, FillBonus, keepItems: true);
        (isOneRow ? first : GetContainer(ContainerRole.SecondItemsRow)!).FillWithItems(drop.SortedCards, FillCards, keepItems: isOneRow);
    }

    private void FillBonus(ReferenceView view, Bonus bonus)
    {
        // A bonus of another kind, or an item or emoji without an id, matches no case and leaves
        // the view as it is.
        switch (bonus.Data)
        {
            case BonusMoney money:
                FillMoney(view, money.MoneyType, money.Money);
                break;
            case BonusCard card:
                FillCards(view, card);
                break;
            case BonusItem { ItemId: { } map }:
                FillItem(view, map);
                break;
            case BonusEmoji { EmojiId: { } emoji }:
                FillEmoji(view, emoji);
                break;
        }
    }

    private void FillCards(ReferenceView view, IRandomCard cards)
    {
        view.SetState(StateRole.Cards);
        FillCard(view, cards);
    }
}
