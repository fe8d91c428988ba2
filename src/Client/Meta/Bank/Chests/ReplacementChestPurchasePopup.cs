using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Bank.Chests;

/// <summary>Sells a chest that lets the player replace some of its cards.</summary>
[UiScreen(ScreenType.ReplacementChestPurchasePopup)]
public sealed class ReplacementChestPurchasePopup(UserInfo userInfo, FeatureNotice notice) : ComplexLootboxWindow(userInfo, notice)
{
    protected override void OnOpen(object? context)
    {
        base.OnOpen(context);
        SetTextValues(TextRole.ReplacesCount, LootboxContext.Lootbox?.GetReplacementsCount(UserInfo) ?? 0);
    }
}
