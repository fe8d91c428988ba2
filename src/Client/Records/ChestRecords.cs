using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Core.Text;

namespace Kesh.Client.Records;

/// <summary>Shows chests in views, and finds the windows that sell them.</summary>
public static class ChestRecords
{
    public static void FillView(this Lootboxes chest, ReferenceView view, bool isOpened) => Fill(
        view, chest.IconPathShadow, chest.IconPathBase, isOpened ? chest.IconPathCoverOpened : chest.IconPathCoverClosed);

    /// <summary>Shows the chest that players get for these places in a season's ranking.</summary>
    public static void FillView(this SeasonRewards.RatingTable places, ReferenceView view) =>
        Fill(view, places.Chest.IconPathShadow, places.Chest.IconPathBase, places.Chest.IconPathCoverClosed);

    /// <summary>Opens a bubble with the chance of getting these cards.</summary>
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

    /// <summary>
    /// The window that sells the chest. It depends on the chest's behaviour, for example on whether the player can
    /// replace cards in it.
    /// </summary>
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
