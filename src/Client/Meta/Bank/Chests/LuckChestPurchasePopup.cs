using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Shop;
using Kesh.Core.Events;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Client.Meta.Bank.Chests;

/// <summary>
/// Sells a chest that shows its cards before the purchase. They change every day and after each purchase.
/// </summary>
[UiScreen(ScreenType.LuckChestPurchasePopup)]
public sealed class LuckChestPurchasePopup(UserInfo userInfo, FeatureNotice notice) : ComplexLootboxWindow(userInfo, notice)
{
    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        GetContainer(ContainerRole.CardRow)!.Clear();
        WhileOpened.Add(Streams.Subscribe(SyncEvent.BankChestsUpdated, () => ShowCards(UserInfo.GetLuckLootbox())));
        if (!UserInfo.NeedUpdateFortuneLootbox())
        {
            ShowCards(UserInfo.GetLuckLootbox());
        }
        else if (LootboxContext.ItemToPurchase is { } item)
        {
            // Request the cards. The event above is raised when they have arrived.
            UserInfo.UpdateLuckLootbox(item.ItemId);
        }
    }

    private void ShowCards(BankLootboxInfo? chest)
    {
        var cards = (chest?.Bonuses ?? []).Select(static bonus => (Card: bonus.DataAs<BonusCard>()?.CardId, bonus.Count, bonus.BonusProto.Id))
            .Where(static entry => entry.Card != null).OrderBy(static entry => (entry.Card!.Rarity?.SortOrder ?? 0, entry.Id));
        GetContainer(ContainerRole.CardRow)!.FillWithItems(cards, static (view, entry) =>
        {
            entry.Card!.FillView(view, avatarSq: true);
            view.SetText(TextRole.Count, entry.Count);
        });
    }
}
