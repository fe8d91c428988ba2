using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Content.Economy;

namespace Kesh.Client.Meta.Rewards;

/// <summary>The windows that explain rewards and cards.</summary>
public static class RewardPopups
{
    /// <summary>Explains the reward, where there is something to explain.</summary>
    public static void ShowInfoPopup(this Bonus bonus, ReferenceView view, IPlayer player)
    {
        switch (bonus.Data)
        {
            case Bonus.BonusMoney { MoneyType: { } money }:
                MoneyInfoHelper.ShowMoneyInfo(view, money);
                break;
            case Bonus.BonusSkill { Skill: { Code: Skill.BattlePassScores } skill } when skill.Storage.GetMoneyType((int)MoneyId.Token) is { } token:
                MoneyInfoHelper.ShowMoneyInfo(view, token);
                break;
            case Bonus.BonusCard card:
                card.ShowPopup();
                break;
            case Bonus.BonusLootbox { LootboxId: { } lootbox } chest:
                ScreenType.Lootbox.Open(new LootboxWindowContext
                {
                    IsShort = true,
                    ForceOkButton = true,
                    Lootbox = lootbox,
                    League = chest.LeagueId ?? lootbox.Storage.FindMyLeague(player),
                });
                break;
        }
    }

    /// <summary>The window of the card, or of the rarity when it is a random one.</summary>
    public static void ShowPopup(this Bonus.BonusCard bonus)
    {
        if (bonus.CardId is { } card)
        {
            card.ShowPopup(showTopPanel: false);
        }
        else
        {
            ScreenType.RandomCardsPopup.Open(bonus.Rarity);
        }
    }

    /// <summary>The card's window, as for somebody who doesn't own the card.</summary>
    public static void ShowPopup(this Cards card, bool showTopPanel) =>
        (showTopPanel ? ScreenType.CardPopupWithTopPanel : ScreenType.CardPopup).Open(
            new CardWindowContext { CardInfo = new CardInfo(card) });
}
