/*
 * Walks through the bonuses of the opened context and gives a page to each one that has its own. A
 * click, the open or skip button, the chest's timer or OnOpen itself leads into
 * ConfigureNextCycleStateStep. That step advances _currentShowBonusIndex until TryShow accepts a
 * bonus, and hands over to ShowResults once the list is used up. The index lives on between steps,
 * so OnOpen must set the context and reset the index to -1 before the first one.
 */
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.User.Rewards;
using Kesh.Content.Battle;
using Kesh.Content.Economy;
using Kesh.Runtime;
using static Kesh.Content.Economy.Bonus;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Client.Meta.Rewards;

/// <content>Showing the rewards one by one.</content>
public sealed partial class RewardWindow
{
    private void ConfigureNextCycleStateStep()
    {
        if (_currentState == State.Phase1)
        {
            // The chest moves aside, so it must not dissolve.
            SetState(StateRole.Opened);
        }
        else
        {
            Stage.Dissolve.Begin();
        }

        // Set before any page is shown: OpenByItself acts only in Phase1, so a chest opened by
        // hand doesn't advance again when its timer runs out.
        _currentState = State.Phase2;
        if (_context.Bonuses.Count == 0)
        {
            Log.Error("RewardWindow.ConfigureNextCycleStateStep no items for show");
        }

        // The increment comes first, so -1 leads to bonus 0. The skip button sets the index to
        // Count: with 3 bonuses, 3 becomes 4, no page is tried and the results follow.
        while (++_currentShowBonusIndex < _context.Bonuses.Count)
        {
            if (TryShow(_context.Bonuses[_currentShowBonusIndex]))
            {
                return;
            }
        }

        ShowResults();
    }

    /// <summary>
    /// Shows the reward on a page of its own. Returns false for rewards that have no such page, such as the money in
    /// some chests.
    /// </summary>
    private bool TryShow(BonusInfo entry)
    {
        // The first matching case wins, so the card cases must stay in this order: skipped,
        // chosen, plain. Money in a complex chest fails its guard and ends in default.
        switch (entry.BonusProto.Data)
        {
            case BonusMoney { MoneyType: { } type } when !IsComplexLootbox:
                SetState(StateRole.Money);
                ShowMoney(type, entry.Count);
                return true;
            case BonusEmoji { EmojiId: { } emoji }:
                SetState(StateRole.Emoji);
                emoji.InitView(GetInnerRef(InnerRefRole.SelectedEmoji)!, isAlternative: false);
                return true;
            case BonusAvatar { AvatarId: { } avatar }:
                SetState(StateRole.Avatar);
                SetImage(ImageRole.Avatar, avatar.Path);
                return true;
            case BonusAvatarFrame { AvatarFrameId: { } frame }:
                SetState(StateRole.AvatarFrame);
                SetImage(ImageRole.Frame, frame.Path);
                return true;
            case BonusItem { ItemId: { } item }:
                SetState(StateRole.Money);
                ShowItem(item);
                return true;
            case BonusCard when IsOpenedInSteps && entry.Cards.Count == 0:
                Log.Info($"Skipping already seen card {entry.BonusId}");
                return false;
            case BonusCard { CardId: { } card } when LootboxType == BehaviourE.choice:
                ShowChoice(card, entry);
                return true;
            case BonusCard { CardId: { } card }:
                ShowCard(card, entry);
                return true;
            default:
                return false;
        }
    }

    private void ShowMoney(MoneyType type, int count)
    {
        var view = GetInnerRef(InnerRefRole.Money)!;
        view.SetState(MoneyIdExt.GetMoneyId(type.Code).GetStateRole());
        view.SetText(TextRole.Title, type.Title);
        view.SetAmount(TextRole.MoneyCount, count);
    }

    private void ShowItem(Item item)
    {
        var view = GetInnerRef(InnerRefRole.Money)!;
        view.SetState(StateRole.TreasureMap);
        view.SetImage(ImageRole.Money, item.Icon);
        view.SetText(TextRole.Title, Storage.GetPhrase("FightRewardTreasureCardItem"));
        // Items share this view with ShowMoney, so a count left from an earlier money page must be
        // emptied.
        view.SetText(TextRole.MoneyCount, "");
    }

    private void ShowCard(Cards card, BonusInfo entry)
    {
        SetState(entry.IsFortune ? StateRole.LuckCycle : StateRole.NormalCycle);
        SetCardView(card, GetInnerRef(InnerRefRole.Card)!, entry);
    }
}
