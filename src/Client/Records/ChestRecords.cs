using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Core.Text;

namespace Kesh.Client.Records;

/// <summary>How chests show in views, and the screens that sell them.</summary>
public static class ChestRecords
{
    public static void FillView(this Lootboxes chest, ReferenceView view, bool isOpened) => Fill(
        view, chest.IconPathShadow, chest.IconPathBase, isOpened ? chest.IconPathCoverOpened : chest.IconPathCoverClosed);

    /// <summary>The chest for some places of a season.</summary>
    public static void FillView(this SeasonRewards.RatingTable places, ReferenceView view) =>
        Fill(view, places.Chest.IconPathShadow, places.Chest.IconPathBase, places.Chest.IconPathCoverClosed);

    /// <summary>Says how likely the cards are.</summary>
    public static void ShowCardInfoBubble(this Lootboxes.StructDropCards.StructCards cards, ReferenceView view)
    {
        var percent = (int)MathF.Round(cards.Chance * 100);
        new SimpleInfoBubbleContext
        {
            Text = cards.Storage.GetPhrase("CardChanceInfo").F(cards.Rarity?.Title, percent),
            States = [StateRole.ArrowBottom, StateRole.ArrowRight],
            Anchor = view.GetObject(ObjectRole.Bubble)?.Rect,
        }.Open();
    }

    /// <summary>The window that sells the chest, by the way in which its contents are drawn.</summary>
    public static ScreenType GetLootboxScreenType(this IBankItem item) => item.AsMobileBankItem?.Behaviour switch
    {
        MobileBankItems.BehaviourE.replace => ScreenType.ReplacementChestPurchasePopup,
        MobileBankItems.BehaviourE.fortune => ScreenType.LuckChestPurchasePopup,
        MobileBankItems.BehaviourE.choice => ScreenType.ChoiceChestPurchasePopup,
        MobileBankItems.BehaviourE.keys => ScreenType.KeysChestPurchasePopup,
        _ => ScreenType.Lootbox,
    };

    private static void Fill(ReferenceView view, string shadow, string body, string cover)
    {
        view.SetImage(ImageRole.ChestShadow, shadow);
        view.SetImage(ImageRole.ChestBase, body);
        view.SetImage(ImageRole.ChestCover, cover);
    }
}
