/*
 * Presents two bank items side by side, the premium pass and its larger variant, and passes the
 * chosen one to the payment code. OnOpen reads both from the battle pass settings, binds the
 * buttons and starts a countdown to the next season. The window closes itself when the battle pass
 * or the player's premium status changes, when the season ends, or as soon as a buy button is
 * clicked.
 */
using Kesh.Client.Meta.Payments;
using Kesh.Client.Records;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using Kesh.Client.User;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Offers;

/// <summary>Sells the premium pass of the season, alone or with additional stages.</summary>
// The window itself doesn't have the states below. Its code uses them for the info bubble that it opens.
[UiScreen(ScreenType.PremiumPassOffer), MayLack(StateRole.ArrowBottom, StateRole.ArrowRight)]
public sealed class PremiumPassOfferWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    protected override void OnOpen(object? context)
    {
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
        var settings = Storage.BattlePassSettings;
        // Both items are required, because each has its own button, price and title below.
        if (settings is not { PremiumBankItem: { } premium, PremiumPlusBankItem: { } plus })
        {
            Log.Error("Battle pass premium content error");
            CloseSelf();
            return;
        }

        OnClick(ButtonRole.PremiumBuy, () => OnPremiumPurchaseClick(premium));
        OnClick(ButtonRole.BonusPremiumBuy, () => OnPremiumPurchaseClick(plus));
        OnClick(ButtonRole.Info, OnShowInfo);
        WhileOpened.Add(Streams.Subscribe<DateTime>(SyncEvent.BattlePassChanged, _ => CloseSelf()));

        // The player may have bought the pass on another device.
        WhileOpened.Add(userInfo.HasPremium.Skip(1).Subscribe(_ => CloseSelf()));
        premium.ShowPrice(GetInnerRef(InnerRefRole.Button)!, userInfo);
        plus.ShowPrice(GetInnerRef(InnerRefRole.OkButton)!, userInfo);
        SetText(TextRole.PremiumPassTitle, premium.Title);
        SetText(TextRole.BonusPremiumTitle, plus.Title);
        SetText(TextRole.PremiumPassContentTitle, Storage.SeasonSettings.GetCurrentSeason(serverTime.UtcNow)?.TitleValue);
        // Only a bonus with battle pass stages supplies the numbers for this description;
        // otherwise the text stays untouched.
        if (((IBankItem)plus).Bonus?.Elements.Select(static reward => reward.Data.Data).OfType<Bonus.BonusBattlePassStage>().FirstOrDefault() is { } more)
        {
            SetTextValues(TextRole.BonusPremiumDesc, settings.PremiumPlusBankItemDiscount, more.Stages);
        }

        // Computed once on purpose: asked again after the season's change, it would give the start
        // of the season after that, and the check below would never close the window.
        var end = Storage.SeasonSettings.GetNextSeasonStart(serverTime.UtcNow);
        var timer = new SeasonTimer(Refs, Storage);
        EverySecond(() =>
        {
            if (end < serverTime.UtcNow)
            {
                CloseSelf();
                return;
            }

            timer.Show(end - serverTime.UtcNow);
        });
    }

    /// <summary>Buys the pass. Its rewards appear in the window of the battle pass.</summary>
    private void OnPremiumPurchaseClick(MobileBankItems item)
    {
        CloseSelf();
        // The slot of -1 marks an item that isn't a daily offer. The empty callback matters: with
        // null, PaymentsController would hand the rewards to PurchaseOutcome.ShowLater, and they
        // would be shown a second time.
        Streams.Raise(UiEvent.BuyConsumable, new PaymentData(item, -1, static (_, _, _) => { }));
    }

    private void OnShowInfo() => new SimpleInfoBubbleContext
    {
        Text = Storage.GetPhrase("PremiumPassInfoText"),
        Anchor = GetObject(ObjectRole.BubbleAnchor)!.Rect,
        States = [StateRole.ArrowBottom, StateRole.ArrowRight],
    }.Open();
}
