/*
 * Starts the game at home, picks a card that the player can upgrade and checks what its window
 * shows during and after the upgrade. Two tests close the window before the upgrade has ended and
 * open it for another card, because the same window must then show nothing of the first one.
 * Another test changes the content files before the game starts and looks only at the player's
 * cards.
 */
using System.Numerics;
using Kesh.Client.Meta.Features.CardDetails;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Skeletons;
using Kesh.Server.Accounts;

namespace Kesh.Client.Tests.Game;

/// <summary>Upgrades cards in their window.</summary>
public sealed class UpgradeTests : GameFixture
{
    [Fact]
    public void The_cards_that_an_upgrade_uses_leave_the_tile_when_the_level_changes()
    {
        StartAtHome();
        var card = User.AvailCards.First(User.CanUpgrade);
        ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = card, FullMode = true });
        var window = WaitFor(ScreenType.CardPopup);
        var level = window.GetInnerRef(InnerRefRole.Self)!.GetText(TextRole.Level)!;
        var counter = window.GetInnerRef(InnerRefRole.Card)!.GetText(TextRole.Counter)!;
        // Both values are kept from before the click, while level and counter remain live
        // references that are read again later.
        var (oldLevel, oldCounter) = (level.Value, counter.Value);
        Press(ScreenType.CardPopup, ButtonRole.Upgrade);
        // The wait ends as soon as the level changes, so the counter is checked at that moment. A
        // counter that followed only later would fail.
        Until(() => level.Value != oldLevel, "the new level");
        // Count and cost are read after the upgrade. With 3 copies left and a cost of 10, the text
        // must be "3/10".
        Assert.Equal($"{card.Count}/{card.GetUpgradeCardCost()}", counter.Value);
        Assert.NotEqual(oldCounter, counter.Value);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_card_shows_its_own_level_after_the_window_was_closed_during_an_upgrade()
    {
        StartAtHome();
        var card = User.AvailCards.First(User.CanUpgrade);
        Open(card);
        Press(ScreenType.CardPopup, ButtonRole.Upgrade);
        StepSeconds(0.4f);
        Click(WaitFor(ScreenType.CardPopup).GetButton(ButtonRole.Exit)!, ButtonRole.Exit);
        var next = User.AvailCards.First(other => other != card);
        var level = Open(next).GetInnerRef(InnerRefRole.Self)!.GetText(TextRole.Level)!;
        // This gives anything left over from the first upgrade time to overwrite the level, which
        // a check right after opening would miss.
        StepSeconds(1f);
        // LevelIndex starts at 0, so a card with index 0 shows "1".
        Assert.Equal($"{next.LevelIndex + 1}", level.Value);

        Window Open(CardInfo shown)
        {
            ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = shown, FullMode = true });
            return WaitFor(ScreenType.CardPopup);
        }
    }

    /// <summary>Otherwise, the tutorial's lesson on upgrades would be missing.</summary>
    [Fact]
    public void New_players_can_upgrade_a_card_even_if_their_first_one_is_legendary_and_upgrades_need_many_copies()
    {
        // Both changes must come before StartAtHome, so that the new player's first cards are
        // chosen under them.
        ChangeContent("en/cardRarity.amf", static rarities =>
        {
            foreach (var rarity in rarities.Content.Values)
            {
                rarity["upgrades"].ToList()[0]["cardCost"] = 7;
            }
        });
        ChangeContent("en/cards.amf", static cards => cards.Content.Values.First(static card => card.GetInt("id") == GetFirstCard())["rarity"] = "Legend");
        StartAtHome();
        Assert.Contains(User.AvailCards, User.CanUpgrade);

        static int GetFirstCard() => ServerContent.Load(ContentFolder).SortedLeagues[0].Cards[0];
    }

    [Fact]
    public void No_star_covers_the_next_card_after_the_window_was_closed_during_an_upgrade()
    {
        StartAtHome();
        var upgraded = User.AvailCards.First(User.CanUpgrade);
        ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = upgraded, FullMode = true });
        Press(ScreenType.CardPopup, ButtonRole.Upgrade);
        // The star must be clearly visible before the window closes. Otherwise, its absence at the
        // end would prove nothing.
        Until(() => FindStarSize() > 50f, "the star");
        Strike(Key.Escape);
        WaitFor(ScreenType.Home);
        ScreenType.CardPopup.Open(new CardWindowContext { CardInfo = User.AvailCards.First(card => card != upgraded), FullMode = true });
        WaitFor(ScreenType.CardPopup);
        // The last argument is a tolerance: a width of up to 1 still counts as no star.
        Assert.Equal(0f, FindStarSize(), 1f);
        Assert.Empty(Errors);

        // Draws only the star into a new list and measures the distance between its leftmost and
        // rightmost corners. Corners at -30 and 30 give 60, which is enough for the wait above.
        float FindStarSize()
        {
            var star = Window.GetWindow(ScreenType.CardPopup)!.GetObject(ObjectRole.FxUpgrade)!.Get<Skeleton>()!;
            var list = new DrawList();
            ((IDrawn)star).Draw(list, DrawScope.For(Matrix3x2.Identity));
            var (left, right) = (float.MaxValue, float.MinValue);
            foreach (ref readonly var corner in list.Vertices)
            {
                (left, right) = (Math.Min(left, corner.Position.X), Math.Max(right, corner.Position.X));
            }

            // Without any corners, left and right keep their extreme starting values and the
            // difference is negative, so Max turns it into 0.
            return Math.Max(right - left, 0f);
        }
    }
}
