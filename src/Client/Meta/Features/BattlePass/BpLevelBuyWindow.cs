/*
 * Offers one stage at the configured stage cost and keeps the shown price in step with the
 * player's balance. Confirming either sends the buy command and closes the window, or opens a
 * popup for the missing money, whose callback leads to the bank.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Features.BattlePass;

/// <summary>Sells the next stage of the battle pass.</summary>
[UiScreen(ScreenType.BpLevelBuy)]
public sealed class BpLevelBuyWindow(UserInfo userInfo) : Window
{
    [Authored]
    public AssetLink<SoundActionChainConfig>? BuySound { get; set; }

    private Content.Economy.Money Cost => Storage.BattlePassSettings.StageCost;

    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        OnClick(ButtonRole.Ok, Buy);
        WhileOpened.Add(Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, _ => CloseSelf()));
        // UpdatePrice needs a money type, so it is only subscribed when the cost has one.
        if (Cost.Data.MoneyType is { } type)
        {
            WhileOpened.Add(userInfo.Money[type.Code].Subscribe(_ => UpdatePrice()));
        }
    }

    /// <summary>
    /// The colour tag comes after the glyph, so only an amount that the player can't afford turns
    /// red.
    /// </summary>
    private void UpdatePrice() => SetText(
        TextRole.Price,
        $"{Cost.Data.MoneyType!.GetGlyphId()}{(userInfo.IsMoneyEnough(Cost) ? " " : " <color=#ff6a55>")}{Cost.Data.Money}");

    private void Buy()
    {
        if (userInfo.IsMoneyEnough(Cost))
        {
            if (BuySound?.Asset is { } sound)
            {
                Streams.Raise(SoundEvent.ExecuteChain, sound, (object)this);
            }

            new BattlePassBuyRewardLevelCommand().Send();
            CloseSelf();
            return;
        }

        var type = Cost.Data.MoneyType!;
        var missing = new PurchaseInfo(type, userInfo.GetNotEnoughMoney(type.Code, Cost.Data.Money));
        // This window stays open beneath the popup. It closes only when the callback runs, which
        // also closes the popup before going to the bank.
        ScreenType.PopupNotEnoughResources.Open(new NotEnoughResourcesContext(missing, () =>
        {
            ScreenType.PopupCommon.Close();
            CloseSelf();
            MainMenuTabsEx.GoToBank(Storage, type.Code);
        }));
    }
}
