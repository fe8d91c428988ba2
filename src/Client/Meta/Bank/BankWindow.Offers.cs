/*
 * Fills the special offers and the event section, and records in _sectionEnabledFlags whether each
 * is visible. UpdateOfferBanners and UpdateAdventures each change only their own flag, then call
 * UpdateSectionArt, which derives the look of the sections from both flags and requests a new
 * layout. OnOpen clears the flags before either runs.
 */
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using R3;

namespace Kesh.Client.Meta.Bank;

/// <content>
/// The sections that aren't always there: the special offers, which include the premium pass, and the current event.
/// </content>
public sealed partial class BankWindow
{
    /// <summary>
    /// LateUpdate refills the banners once this time is reached. MaxValue means that there is
    /// nothing to wait for.
    /// </summary>
    private DateTime _nextSeason = DateTime.MaxValue;
    private IDisposable? _adventureTimerCountdown;

    private void UpdateOfferBanners()
    {
        // Show the section before filling it, because views may return to their initial state when they appear.
        _specialOffersSection.SetState(StateRole.Show);
        var banners = _specialOffersSection.GetContainer(ContainerRole.Offers)!;
        banners.Clear();
        // Reset before the check: if the pass is no longer offered, a past date left here would
        // refill the banners every frame.
        _nextSeason = DateTime.MaxValue;
        if (!userInfo.WithPremium && Storage.BattlePassSettings.PremiumBankItem is { } pass)
        {
            // The banners are updated when the next season starts.
            _nextSeason = Storage.SeasonSettings.GetNextSeasonStart(serverTime.UtcNow);
            offerBanner.ShowPass(banners.AddReferenceView(), pass);
        }

        // The pass banner was added above, hence keepItems. Offers without OfferStatic are left
        // out, like those of the video type.
        banners.FillWithItems(
            userInfo.GetOrderedOffers(popupSorting: false).Where(static offer => offer.OfferStatic is { VisualTypeIsVideo: false }),
            offerBanner.Show, keepItems: true);
        // Counting banners isn't enough, as some may be inactive. If none is active,
        // UpdateSectionArt hides the section again.
        _sectionEnabledFlags = banners.Instances.Exists(static banner => banner.ActiveSelf)
            ? _sectionEnabledFlags | BankSection.SpecialOffers
            : _sectionEnabledFlags & ~BankSection.SpecialOffers;
        UpdateSectionArt();
    }

    /// <summary>
    /// Subscribing to EventPoints calls UpdateAdventures at once, which fills the section for the
    /// first time.
    /// </summary>
    private void OpenAdventures()
    {
        _adventureSection.OnClick(ButtonRole.Info, () => ShowHint("PopupCommon_tmp_07", ObjectRole.BubbleAnchor1));
        GetInnerRef(InnerRefRole.Quests)!.OnClick(ButtonRole.Open, static () => ScreenType.EventQuest.Open());
        Streams.AddRange(
            WhileOpened,
            userInfo.EventPoints.Subscribe(_ => UpdateAdventures()),
            Streams.Subscribe(SyncEvent.AdventureUpdated, UpdateAdventures));
    }

    private void UpdateAdventures()
    {
        // Stop the old countdown first, or each update would leave one more running.
        _adventureTimerCountdown?.Dispose();
        _adventureTimerCountdown = null;
        // Only the first adventure counts, and it needs a current stage; otherwise the section is
        // hidden.
        if (userInfo.AdventureCollection is [{ CurrentStage: { } stage } adventure, ..])
        {
            _adventureSection.SetState(StateRole.Show);
            _sectionEnabledFlags |= BankSection.Adventures;
            var entry = GetInnerRef(InnerRefRole.Quests)!;
            entry.SetState(adventure.HasUnclaimedRewards(userInfo.EventPoints.Value) ? StateRole.ShowNotificationBadge : StateRole.HideNotificationBadge);
            entry.SetText(TextRole.Counter, stage.Id);
            _adventureTimerCountdown = EverySecond(CountAdventureDown);
        }
        else
        {
            _adventureSection.SetState(StateRole.Hide);
            _sectionEnabledFlags &= ~BankSection.Adventures;
        }

        UpdateSectionArt();
    }

    private void CountAdventureDown()
    {
        var now = serverTime.UtcNow;
        if (userInfo.AdventureCollection is [{ } adventure, ..] && now <= adventure.FinishTime)
        {
            GetInnerRef(InnerRefRole.Quests)!.SetTimeLeft(TextRole.Timer, adventure.FinishTime - now);
            return;
        }

        ScreenType.InfoBubble.Close();
        _adventureTimerCountdown?.Dispose();
        // With None, GetTargetSection chooses another section. Both flags are needed, because
        // LateUpdate scrolls only as part of a new layout.
        if (_scrollToSection == BankSection.Adventures)
        {
            _scrollToSection = BankSection.None;
            _isRelayoutNeeded = _scrollUpdateNeeded = true;
        }
    }
}
