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

/// <summary>Opens windows that explain rewards and cards.</summary>
public static class RewardPopups
{
    /// <summary>Explains the reward, if there is an explanation for this kind.</summary>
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

    /// <summary>Opens the window of the card, or the list of possible cards if it is random.</summary>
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

    /// <summary>
    /// Opens the card's window. It shows the card at its start level, even if the player has already upgraded it.
    /// </summary>
    public static void ShowPopup(this Cards card, bool showTopPanel) =>
        (showTopPanel ? ScreenType.CardPopupWithTopPanel : ScreenType.CardPopup).Open(
            new CardWindowContext { CardInfo = new CardInfo(card) });
}
