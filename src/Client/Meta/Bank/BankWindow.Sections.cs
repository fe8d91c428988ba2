using System.Numerics;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Engine.Ui;

namespace Kesh.Client.Meta.Bank;

/// <content>The sections of the page, and scrolling to them.</content>
public sealed partial class BankWindow
{
    /// <summary>
    /// How far from the top a section's heading may be for the section to count as the current one, as a share of the
    /// visible height. It isn't 0, because sections near the end of the page can't scroll to the top.
    /// </summary>
    private const float HeadingShare = 0.2f;

    /// <summary>
    /// The section that the player is looking at; null if they are above the first heading. The page scrolls back to it
    /// when the game's window becomes wide or high.
    /// </summary>
    private UiRect? _shownSection;

    private bool _isWide;

    /// <summary>The optional sections that are visible now.</summary>
    private BankSection _sectionEnabledFlags;
    private ReferenceView _specialOffersSection = null!;
    private ReferenceView _adventureSection = null!;
    private ReferenceView _dailyOffersSection = null!;

    /// <summary>
    /// Shows or hides the special offers. Also sets the states of the two sections below, which depend on whether they
    /// are the first on the page.
    /// </summary>
    private void UpdateSectionArt()
    {
        var hasOffers = _sectionEnabledFlags.HasFlag(BankSection.SpecialOffers);
        var isAdventureFirst = !hasOffers && _sectionEnabledFlags.HasFlag(BankSection.Adventures);
        _specialOffersSection.SetState(hasOffers ? StateRole.Show : StateRole.Hide);
        _adventureSection.SetState(isAdventureFirst ? StateRole.Long : StateRole.Short);
        _dailyOffersSection.SetState(hasOffers || isAdventureFirst ? StateRole.Short : StateRole.Long);
        _isRelayoutNeeded = true;
    }

    private UiRect GetTargetSection()
    {
        if (_scrollToSection == BankSection.None)
        {
            _scrollToSection =
                userInfo.HasFreeOffer() ? BankSection.DailyOffers
                : userInfo.HasPurchasableKeysLootbox() || userInfo.GetVideoChestState(serverTime) is StateRole.Watchable or StateRole.Reward
                    ? BankSection.Chests
                : userInfo.HasAdventureReward() ? BankSection.Adventures
                : _sectionEnabledFlags.HasFlag(BankSection.SpecialOffers) ? BankSection.SpecialOffers
                : _sectionEnabledFlags.HasFlag(BankSection.Adventures) ? BankSection.Adventures
                : BankSection.DailyOffers;
        }

        return _scrollToSection switch
        {
            BankSection.DailyOffers => DailyOffers!,
            BankSection.Adventures => Adventures!,
            BankSection.Chests => Chests!,
            BankSection.Gems => Gems!,
            BankSection.Gold => Gold!,
            _ => SpecialOffers!,
        };
    }

    /// <summary>
    /// If the game's window has become wide or high, scrolls back to the section that the player was looking at. Then
    /// notes which section they are looking at now. Must run before anything else scrolls the page.
    /// </summary>
    private void FollowShape()
    {
        if (_isWide != WindowShape.IsWide(Stage.Size))
        {
            _isWide = !_isWide;
            Node.ForceRebuildLayout();
            ScrollTo(_shownSection ?? Scroll!.Content!);
        }

        var view = Scroll!.Node.Rect!.WorldBox;
        _shownSection = null;
        foreach (var section in (ReadOnlySpan<UiRect>)[SpecialOffers!, Adventures!, DailyOffers!, Chests!, Gems!, Gold!])
        {
            if (section.Node.IsActive && section.WorldBox.Max.Y >= view.Max.Y - (view.Size.Y * HeadingShare))
            {
                _shownSection = section;
            }
        }
    }

    /// <summary>Scrolls until the section's heading is at the top, or as far as possible.</summary>
    private void ScrollTo(UiRect section)
    {
        var (view, content) = (Scroll!.Node.Rect!.WorldBox, Scroll.Content!.WorldBox);
        var hidden = content.Size.Y - view.Size.Y;
        if (hidden > 0f)
        {
            var below = section.WorldBox.Max.Y - view.Size.Y - content.Min.Y;
            Scroll.Position = new Vector2(0f, Math.Clamp(below / hidden, 0f, 1f));
        }
    }
}
