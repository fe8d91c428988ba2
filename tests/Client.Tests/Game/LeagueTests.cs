using System.Numerics;
using Kesh.Client.Meta.Features.LeagueLadder;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the rewards of the league ladder. The server must record each reward that a player takes.</summary>
public sealed class LeagueTests : GameFixture
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_reward_of_the_league_ladder_can_be_taken_once(bool isWide)
    {
        IsWide = isWide;
        StartWithRating(130);
        var (gold, gems, cards) = Holdings();

        // The home screen shows that rewards are waiting. Its button opens the ladder at the lowest of them.
        Press(ScreenType.Home, ButtonRole.League);
        Take(40);
        Click(RowOf(40).View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        Until(() => User.Gold.Value == gold + 50, "the gold");
        Assert.False(ScreenType.InfoBubble.IsOpened());
        Assert.EndsWith("-closed", Cover(80));
        Take(80);
        LookAtRewards();
        Assert.EndsWith("-open", Cover(80));
        Assert.True(CountCards() > cards);
        Take(100);
        Until(() => User.Gems.Value > gems, "the gems");

        // If the player touches gems that they have already taken, the game only explains what gems are.
        StepSeconds(1f);
        Touch(100);
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        Press(ScreenType.Leagues, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        StepSeconds(2f);
        var after = Holdings();
        EndGame();
        StartAtHome();
        Assert.Equal(after, Holdings());
        Assert.Equal([40, 80, 100], User.CollectedRatingRewards.Order());
        Assert.Empty(Errors);

        string Cover(int rating) => RowOf(rating).View!.GetImage(ImageRole.ChestCover)!.Sprite!.Name;
    }

    /// <summary>
    /// A player takes one reward after the other. If the ladder moved at the same time, they would touch something else
    /// than they wanted.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_ladder_doesnt_move_while_a_reward_in_sight_can_be_taken_and_then_glides_to_the_next(bool isWide)
    {
        IsWide = isWide;
        StartWithRating(700);
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        var (stayed, glided) = (0, 0);
        while (FindWaiting() is [var rating, ..] waiting)
        {
            var place = list.ScrollPosition;
            Take(rating);
            Until(() => User.CollectedRatingRewards.Contains(rating), "the reward");
            if (waiting.Length > 1)
            {
                Assert.Equal(place, list.ScrollPosition);
                stayed++;
            }
            else
            {
                // The list moves slowly, so that the player's eye can follow.
                Assert.InRange(Math.Abs(list.ScrollPosition - place), 0f, 100f);
                glided++;
            }

            StepSeconds(1f);
            if (ScreenType.Reward.IsOpened())
            {
                LookAtRewards();
            }
        }

        Assert.True(stayed > 5 && glided > 1, $"stayed {stayed}, glided {glided}");
        Assert.DoesNotContain(Rows(), static row => row.Data.Collectable);

        int[] FindWaiting() =>
        [
            .. Rows().Where(static row => row.Data.Collectable && IsInSight(row)).Select(static row => row.Data.Rating).Order(),
        ];
    }

    [Fact]
    public void The_ladder_shows_the_same_leagues_after_the_window_has_changed_its_shape()
    {
        StartWithRating(700);
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;

        // The player scrolls to the row for a rating of 1500, far away from the rewards that can be taken. This row
        // must stay in sight when the window changes its shape.
        list.JumpToDataIndex(Rows().ToList().FindIndex(static row => row.Data.Rating == 1500), 0.5f, 0.5f);
        foreach (var size in (Vector2[])[new(1600f, 900f), new(1280f, 720f), new(750f, 1334f), new(900f, 600f)])
        {
            Stage.Size = size;
            Step(2);
            var shown = Rows().Where(static row => row.CellView != null).Select(static row => row.Data.Rating).ToList();
            Assert.Contains(1500, shown);
            Assert.Equal(size.X > size.Y, list.IsHorizontal);

            // In a wide window, the ratings rise from left to right. In a narrow one, they rise from the bottom to the
            // top.
            Assert.Equal(size.X > size.Y ? shown.Order() : shown.OrderDescending(), shown);
        }

        Assert.Empty(Errors);
    }

    /// <summary>Without a name, a player couldn't see whether a picture is a frame or a portrait.</summary>
    [Theory]
    [InlineData(typeof(EmojiData), "Emote: ")]
    [InlineData(typeof(AvatarData), "Portrait: ")]
    [InlineData(typeof(AvatarFrameData), "Frame: ")]
    public void Prizes_on_the_league_ladder_have_names(Type prize, string kind)
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        list.JumpToDataIndex(Rows().ToList().FindIndex(row => row.Data.GetType() == prize), 0.5f, 0.5f);
        Step(2);
        var name = Rows().First(row => row.Data.GetType() == prize && row.View != null).View!.GetText(TextRole.Title)!.Value;
        Assert.StartsWith(kind, name);
        Assert.DoesNotContain("{0}", name);
        Assert.True(name.Length > kind.Length);
    }

    [Fact]
    public void Cards_on_the_league_ladder_show_their_number()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        var card = Rows().First(static row => row.Data is CardData { CardBonus.Count: > 0 });
        list.JumpToDataIndex(Rows().ToList().IndexOf(card), 0.5f, 0.5f);
        Step();
        Assert.Equal($"x{((CardData)card.Data).CardBonus.Count}", card.View!.GetInnerRef(InnerRefRole.Card)!.GetText(TextRole.Progress)!.Value);
    }

    [Fact]
    public void In_a_wide_window_the_seasons_panel_hides_neither_waiting_rewards_nor_the_highest_league()
    {
        IsWide = true;
        StartWithRating(700);
        Press(ScreenType.Home, ButtonRole.League);
        var ladder = WaitFor(ScreenType.Leagues);
        foreach (var (rating, isThere) in new[] { (550, false), (1500, true), (40, false), (6000, false) })
        {
            ladder.GetScroller(ScrollerRole.Items)!.Scroller.JumpToDataIndex(Rows().ToList().FindIndex(row => row.Data.Rating == rating));
            Step();
            Assert.Equal((rating, isThere), (rating, ladder.GetInnerRef(InnerRefRole.SmallRawSeparator)!.Node.IsActive));
        }
    }

    [Fact]
    public void A_league_shows_the_highest_rating_of_the_league_below_it()
    {
        StartWithRating(150);
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        var league = Rows().First(static row => row.Data is LeagueData { Number: 2 });
        list.JumpToDataIndex(Rows().ToList().IndexOf(league), 0.5f, 0.5f);
        Step();
        Assert.Equal(("199", "199"), (league.View!.GetText(TextRole.Counter)!.Value, league.View.GetText(TextRole.Rating)!.Value));
    }

    [Fact]
    public void A_league_names_and_explains_what_can_stand_on_its_fields()
    {
        StartWithRating(700);
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        var league = Rows().First(static row => row.Data is LeagueData data && data.IsWithSpecialCells());
        list.JumpToDataIndex(Rows().ToList().IndexOf(league), 0.5f, 0.5f);
        StepSeconds(0.5f);
        var item = league.View!.GetContainer(ContainerRole.SpecialCellItemsRow)!.Instances[0].Get<ReferenceView>()!;
        Click(item.GetButton(ButtonRole.Info)!, ButtonRole.Info);
        Assert.StartsWith("Pickle Jar\n", WaitFor(ScreenType.InfoBubble).GetText(TextRole.Tip)!.Value);
    }

    [Fact]
    public void A_league_with_many_cards_shows_each_of_them_once()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        WaitFor(ScreenType.Leagues);
        var league = Rows().First(static row => row.Data is LeagueData { Number: 1 });
        var cards = new[] { ContainerRole.FirstItemsRow, ContainerRole.SecondItemsRow }
            .SelectMany(role => league.View!.GetContainer(role)!.Instances).Where(static card => card.IsActive)
            .Select(static card => card.Get<ReferenceView>()!.GetImage(ImageRole.Avatar)!.Sprite!.Name).ToList();
        Assert.Equal((8, 8), (cards.Count, cards.Distinct().Count()));
    }

    [Fact]
    public void The_seasons_chest_shows_which_cards_may_be_missing()
    {
        StartWithRating(4000);
        ScreenType.SeasonLeagueChest.Open();
        var labels = FindLabels(WaitFor(ScreenType.SeasonLeagueChest).Node);
        var league = User.Storage.FindMyLeague(User)!;
        var cards = league.EndSeasonLootbox!.DropCards.Find(line => line.LeagueId == league)!.Cards;
        Assert.Equal([false, true], cards.Select(static line => line.Chance >= 1).Distinct().Order());
        Assert.All(cards, line => Assert.Contains(labels, label => label.Text == (line.Chance >= 1 ? "" : "x0 - ") + $"x{line.Count}"));
    }

    [Fact]
    public void A_reward_that_the_server_refuses_isnt_given_and_the_next_one_can_be_taken()
    {
        StartWithRating(50);
        var before = Holdings();
        Press(ScreenType.Home, ButtonRole.League);
        WaitFor(ScreenType.Leagues);
        User.RatingMax.Value = 130;
        Take(100);
        Until(() => Errors.Exists(static error => error.Contains("NO_REWARD")), "the refusal");
        Until(() => User.RatingMax.Value == 50, "the truth");
        Assert.Equal(before, Holdings());
        Take(40);
        Until(() => User.Gold.Value == before.Gold + 50, "the gold");
        StepSeconds(2f);
        EndGame();
        StartAtHome();
        Assert.Equal(before with { Gold = before.Gold + 50 }, Holdings());
    }

    [Fact]
    public void A_reward_that_was_requested_when_the_connection_broke_is_given_once()
    {
        StartWithRating(50);
        var before = Holdings();
        Press(ScreenType.Home, ButtonRole.League);
        WaitFor(ScreenType.Leagues);
        KillServer();
        Touch(40);
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();

        // The player doesn't touch the reward again. The game repeats the request by itself.
        Until(() => User.Gold.Value == before.Gold + 50, "the gold");
        StepSeconds(2f);
        EndGame();
        StartAtHome();
        Assert.Equal(before with { Gold = before.Gold + 50 }, Holdings());
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void StartWithRating(int rating)
    {
        StartAtHome();
        RunCommands($"set_rating {rating}");
        Until(() => User.RatingMax.Value == rating, "the rating");
    }

    private void Take(int rating)
    {
        Assert.True(RowOf(rating).Data.Collectable);
        Touch(rating);
    }

    private void Touch(int rating)
    {
        StepSeconds(0.5f);
        if (!IsInSight(RowOf(rating)))
        {
            WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller.JumpToDataIndex(Rows().ToList().IndexOf(RowOf(rating)), 0.5f, 0.5f);
            Step();
        }

        Click(RowOf(rating).View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    private IEnumerable<ScrollerRow<Data>> Rows() => WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Data.OfType<ScrollerRow<Data>>();

    private static bool IsInSight(ScrollerRow<Data> row) => row.CellView is { } cell
        && Window.GetWindow(ScreenType.Leagues)!.GetScroller(ScrollerRole.Items)!.Scroller.Node.Rect!.WorldBox.Contains(cell.Node.Rect!.WorldBox.Center);

    private ScrollerRow<Data> RowOf(int rating) => Rows()
        .First(row => row.Data.Rating == rating && row.Data is not LeagueData);

    private (int Gold, int Gems, int Cards) Holdings() => (User.Gold.Value, User.Gems.Value, CountCards());
}
