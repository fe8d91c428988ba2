using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Records;

/// <summary>Shows rewards in views.</summary>
public static class RewardRecords
{
    /// <summary>The state that shows the currency's icon.</summary>
    public static StateRole GetStateRole(this MoneyId id) => id switch
    {
        MoneyId.Gems => StateRole.Gems,
        MoneyId.Gold => StateRole.Gold,
        MoneyId.Token => StateRole.Token,
        MoneyId.Keys => StateRole.Keys,
        MoneyId.EventPoints => StateRole.EventPoints,
        MoneyId.DoubleToken => StateRole.DoubleToken,
        _ => StateRole.Money,
    };

    /// <summary>The state that shows the currency's icon on a price.</summary>
    public static StateRole GetPriceStateRole(this MoneyType money) => MoneyIdExt.GetMoneyId(money.Code) switch
    {
        MoneyId.Gems => StateRole.PriceGems,
        MoneyId.Keys => StateRole.PriceKeys,
        _ => StateRole.PriceGold,
    };

    /// <summary>
    /// Whether the reward can fly to its counter when the player takes it. This applies to money and to points of the
    /// battle pass.
    /// </summary>
    public static bool CanFly(this Bonus bonus) => bonus.Data is Bonus.BonusMoney or Bonus.BonusSkill { Skill.Code: Skill.BattlePassScores };

    /// <summary>
    /// Shows an amount of the currency in a view that is built like <c>assets/screens/kit/prize.xml</c>. A click on it
    /// explains the currency.
    /// </summary>
    public static void FillView(this MoneyType money, ReferenceView view, int count)
    {
        view.SetState(MoneyIdExt.GetMoneyId(money.Code).GetStateRole());
        view.SetAmount(TextRole.Count, count);
        view.OnClick(ButtonRole.MoneyInfo, () => MoneyInfoHelper.ShowMoneyInfo(view, money));
    }

    /// <param name="player">
    /// The player who gets the reward. If they can't get random cards of its rarity, a lower rarity is shown.
    /// </param>
    /// <param name="isLootboxOpened">Whether to show a chest with its lid open.</param>
    public static void InitView(this Bonus bonus, ReferenceView view, IPlayer player, bool isLootboxOpened)
    {
        switch (bonus.Data)
        {
            case Bonus.BonusMoney money:
                view.SetState(StateRole.Money);
                view.SetState(MoneyIdExt.GetMoneyId(money.MoneyType?.Code ?? 0).GetStateRole());
                view.SetAmount(TextRole.MoneyCount, money.Money);
                break;
            case Bonus.BonusSkill { Skill.Code: Skill.BattlePassScores } points:
                view.SetState(StateRole.Token);
                view.SetAmount(TextRole.MoneyCount, points.Value);
                break;
            case Bonus.BonusCard card:
                view.SetState(StateRole.Cards);
                card.InitCardView(view, player);
                break;
            case Bonus.BonusLootbox lootbox:
                view.SetState(StateRole.Money);
                view.SetState(StateRole.Chest);
                if (lootbox.LootboxId is { } chest && view.GetInnerRef(InnerRefRole.ChestItem) is { } chestView)
                {
                    chest.FillView(chestView, isLootboxOpened);
                }

                break;
            case Bonus.BonusEmoji:
                view.SetState(StateRole.Emoji);
                if (view.GetInnerRef(InnerRefRole.SelectedEmoji) is { } emojiView)
                {
                    bonus.FillEmojiView(emojiView);
                }

                break;
            case Bonus.BonusItem { ItemId: { } item }:
                view.SetState(StateRole.TreasureMap);
                view.SetImage(ImageRole.Treasure, item.Icon);
                break;
            case Bonus.BonusAvatar { AvatarId: { } avatar }:
                view.SetState(StateRole.Avatar);
                view.SetImage(ImageRole.ProfileAvatar, avatar.Path);
                break;
            case Bonus.BonusAvatarFrame { AvatarFrameId: { } frame }:
                view.SetState(StateRole.AvatarFrame);
                view.SetImage(ImageRole.ProfileFrame, frame.Path);
                break;
        }
    }

    public static void FillEmojiView(this Bonus bonus, ReferenceView view) =>
        bonus.DataAsEmoji?.EmojiId?.InitView(view, isAlternative: false);

    public static void FillCardView(this Bonus.BonusCard bonus, ReferenceView view)
    {
        if (bonus.CardId is { } card)
        {
            card.FillView(view, avatarSq: true);
            view.SetText(TextRole.Count, bonus.Count);
        }
    }

    private static void InitCardView(this Bonus.BonusCard bonus, ReferenceView view, IPlayer player)
    {
        if (bonus.CardId != null)
        {
            bonus.FillCardView(view);
        }
        else if (bonus.Storage.FindRandomRarity(bonus.Rarity, player) is { } rarity)
        {
            view.SetState(rarity.GetTextStateRole());
            view.SetText(TextRole.CardCount, bonus.Count);
        }
    }
}
