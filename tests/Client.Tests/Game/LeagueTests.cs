/*
 * Plays the league ladder through the client's own windows and checks what the player holds
 * afterwards. A test starts the game, raises the rating with a command where it needs rewards
 * within reach, opens the ladder from the home screen and works on the rows that the open window
 * contains. Rewards are addressed by their rating: taking one first checks that it is collectable,
 * then scrolls its row into sight and clicks it. The click only starts a request, so a test must
 * wait for the new value before it compares money. Tests that end the game and start it again
 * compare the holdings of both runs, which shows whether a reward was really recorded.
 */
using System.Numerics;
using Kesh.Client.Meta.Features.LeagueLadder;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Engine.Demos;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the rewards of the league ladder. The server must record each reward that a player takes.</summary>
public sealed class LeagueTests : GameFixture
{
    /// <summary>The rewards of the ladder, from the lowest rating on.</summary>
    private IEnumerable<Leagues.OnceRewardData> Rewards => User.Storage.SortedLeagues.SelectMany(static league => league.RatingRewards);

    /// <summary>
    /// Takes one gold, one chest and one gems reward in a single visit, then starts the game again.
    /// A reward that only the running client had booked would make the holdings of the two runs
    /// differ.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Each_reward_of_the_league_ladder_can_be_taken_once(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        var (gold, chest, gems) = (FindMoney(MoneyId.Gold), Find(static reward => reward.DataIsLootbox), FindMoney(MoneyId.Gems));
        // One point above the highest of the three ratings puts all of them within reach: ratings
        // of 100, 250 and 400 give 401.
        SetRating(int.Max(gold.Rating, int.Max(chest.Rating, gems.Rating)) + 1);
        var before = Holdings();

        // The home screen shows that rewards are waiting. Its button opens the ladder at the lowest of them.
        Press(ScreenType.Home, ButtonRole.League);
        Take(gold.Rating);
        // This second click follows directly on the one in Take, before anything has waited for
        // the gold. The sum expected below contains the bonus only once.
        Click(RowOf(gold.Rating).View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        Until(() => User.Gold.Value == before.Gold + gold.Bonus.Sum(MoneyId.Gold), "the gold");
        // The quick second click must not open the explanation that a later touch on taken gems
        // opens below.
        Assert.False(ScreenType.InfoBubble.IsOpened());
        // Cover reads the row's view, which can be null for a row that isn't displayed, so the row
        // is brought into sight first.
        ShowRow(chest.Rating);
        Assert.EndsWith("-closed", Cover());
        Take(chest.Rating);
        LookAtRewards();
        // The ladder may have moved on after the chest was taken, so its row is looked up and
        // shown again.
        ShowRow(chest.Rating);
        Assert.EndsWith("-open", Cover());
        Assert.True(CountCards() > before.Cards);
        Take(gems.Rating);
        Until(() => User.Gems.Value == before.Gems + gems.Bonus.Sum(MoneyId.Gems), "the gems");

        // If the player touches gems that they have already taken, the game only explains what gems are.
        StepSeconds(1f);
        // Touch is used instead of Take because the reward has been taken, and Take insists on a
        // collectable row.
        Touch(gems.Rating);
        WaitFor(ScreenType.InfoBubble).CloseSelf();
        Press(ScreenType.Leagues, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        StepSeconds(2f);
        var after = Holdings();
        EndGame();
        StartAtHome();
        Assert.Equal(after, Holdings());
        // Both sides are sorted, so the order of taking doesn't matter, but duplicates do: if the
        // double click had recorded the gold twice, four ratings would stand against three.
        Assert.Equal(new[] { gold.Rating, chest.Rating, gems.Rating }.Order(), User.CollectedRatingRewards.Order());
        Assert.Empty(Errors);

        string Cover() => RowOf(chest.Rating).View!.GetImage(ImageRole.ChestCover)!.Sprite!.Name;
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
        // The pattern matches only a list with at least one element and binds the lowest rating.
        // The list is built anew in each round, because a glide can bring further rewards into
        // sight, and the loop ends when none is left there.
        while (FindWaiting() is [var rating, ..] waiting)
        {
            // The reward is already in sight, so Take doesn't scroll to it. A difference from this
            // position therefore comes from the ladder itself.
            var place = list.ScrollPosition;
            Take(rating);
            Until(() => User.CollectedRatingRewards.Contains(rating), "the reward");
            // The rewards were counted before this one was taken. With two or more, another one is
            // still in sight and the position must be exactly the same; with one, the ladder is
            // free to move on.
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
            // A reward can open a window of its own, which has to be dealt with before the next
            // row is clicked.
            if (ScreenType.Reward.IsOpened())
            {
                LookAtRewards();
            }
        }

        // Without this check, the test would also pass if no reward had been in sight at all. At
        // least six rounds must have stayed and two must have glided.
        Assert.True(stayed > 5 && glided > 1, $"stayed {stayed}, glided {glided}");
        // This looks at the whole ladder, not only at the part in sight, so the glides must have
        // led past each reward that could be taken.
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

        // The player scrolls to a row that is far away from the rewards that can be taken. This row must stay in sight
        // when the window changes its shape.
        var far = Rewards.First(static reward => reward.Rating >= 1500).Rating;
        // The index counts all rows of the ladder, including those of the leagues, so it can't be
        // taken from the position within Rewards.
        list.JumpToDataIndex(Rows().ToList().FindIndex(row => row.Data.Rating == far), 0.5f, 0.5f);
        // The shapes are wide, wide, narrow and wide. This covers a change of size without a turn
        // as well as turns in both directions.
        foreach (var size in (Vector2[])[new(1600f, 900f), new(1280f, 720f), new(750f, 1334f), new(900f, 600f)])
        {
            Stage.Size = size;
            Step(2);
            // Only rows with a cell are displayed at the moment. They keep the order of the list,
            // which the last check of the loop relies on.
            var shown = Rows().Where(static row => row.CellView != null).Select(static row => row.Data.Rating).ToList();
            Assert.Contains(far, shown);
            Assert.Equal(size.X > size.Y, list.IsHorizontal);

            // In a wide window, the ratings rise from left to right. In a narrow one, they rise from the bottom to the
            // top.
            Assert.Equal(size.X > size.Y ? shown.Order() : shown.OrderDescending(), shown);
        }

        Assert.Empty(Errors);
    }

    /// <summary>Without a name, a player couldn't see whether a picture is a frame or a portrait.</summary>
    [Theory]
    [InlineData(typeof(EmojiData), "Ladder_emoji")]
    [InlineData(typeof(AvatarData), "Ladder_avatar")]
    [InlineData(typeof(AvatarFrameData), "Ladder_frame")]
    public void Prizes_on_the_league_ladder_have_names(Type prize, string phrase)
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        // The types are compared exactly, so a row of a derived type wouldn't count as this prize.
        list.JumpToDataIndex(Rows().ToList().FindIndex(row => row.Data.GetType() == prize), 0.5f, 0.5f);
        Step(2);
        // The search is repeated with the condition that the row has a view, since only such a row
        // has a title to read.
        var name = Rows().First(row => row.Data.GetType() == prize && row.View != null).View!.GetText(TextRole.Title)!.Value;
        Assert.True(User.Storage.IsPhrase(phrase, name), name);
        Assert.DoesNotContain("{0}", name);
        // A placeholder that was filled with nothing must fail too. If the phrase were "Frame
        // {0}", the title "Frame " would contain no placeholder, but it would equal the phrase
        // without it.
        Assert.NotEqual(User.Storage.GetPhrase(phrase).Replace("{0}", ""), name);
    }

    [Fact]
    public void Cards_on_the_league_ladder_show_their_number()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        // The pattern also skips cards whose bonus is null, so the count can be read below without
        // a check.
        var card = Rows().First(static row => row.Data is CardData { CardBonus.Count: > 0 });
        list.JumpToDataIndex(Rows().ToList().IndexOf(card), 0.5f, 0.5f);
        Step();
        // A bonus of 5 cards must be shown as "x5".
        Assert.Equal($"x{((CardData)card.Data).CardBonus.Count}", card.View!.GetInnerRef(InnerRefRole.Card)!.GetText(TextRole.Progress)!.Value);
    }

    [Fact]
    public void In_a_wide_window_the_seasons_panel_hides_neither_waiting_rewards_nor_the_highest_league()
    {
        IsWide = true;
        StartWithRating(700);

        // Give the highest league ten rewards. With fewer, the ladder could end before its row is behind the panel.
        var (highest, bundle) = (User.Storage.SortedLeagues[^1], Rewards.First().Bonus!.Id);
        // The new rewards lie 1 to 10 points above the rating of the highest league and borrow the
        // id of an existing bonus. They are set before the ladder opens, so that its rows are
        // built from them.
        highest.RatingRewards = [.. Enumerable.Range(1, 10).Select(i => new Leagues.OnceRewardData(
            User.Storage, new Amf { ["rating"] = highest.GetRatingToAchieve() + i, ["bonus"] = bundle }))];
        Press(ScreenType.Home, ButtonRole.League);
        var ladder = WaitFor(ScreenType.Leagues);
        var ratings = Rewards.Select(static reward => reward.Rating).ToList();
        // With a rating of 700 and nothing taken, the last reward up to 600 is still waiting,
        // while the first one from 1500 on is out of reach.
        var (waiting, far) = (ratings.Last(static rating => rating <= 600), ratings.First(static rating => rating >= 1500));
        var rows = Rows().Select(static row => row.Data).ToList();
        var top = rows.FindIndex(row => row is LeagueData { League: var league } && league == highest);
        // Each pair holds a row to jump to and whether the panel is expected there. Only the
        // distant reward expects it; the two waiting rewards and the highest league must not be
        // covered.
        foreach (var (place, isThere) in new[] { (PlaceOf(waiting), false), (PlaceOf(far), true), (PlaceOf(ratings[0]), false), (top, false) })
        {
            ladder.GetScroller(ScrollerRole.Items)!.Scroller.JumpToDataIndex(place);
            Step();
            // The place is equal on both sides by design. It only makes a failure tell which row
            // it was.
            Assert.Equal((place, isThere), (place, ladder.GetInnerRef(InnerRefRole.SmallRawSeparator)!.Node.IsActive));
        }

        int PlaceOf(int rating) => rows.FindIndex(row => row.Rating == rating);
    }

    [Fact]
    public void A_league_shows_the_highest_rating_of_the_league_below_it()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        var list = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller;
        // Numbers count from one and SortedLeagues from zero, so the league below number 2 is
        // SortedLeagues[0].
        var league = Rows().First(static row => row.Data is LeagueData { Number: 2 });
        list.JumpToDataIndex(Rows().ToList().IndexOf(league), 0.5f, 0.5f);
        Step();
        // The format N0 groups the digits, so a rating of 1200 is expected as "1,200" where the
        // culture uses a comma.
        var limit = $"{User.Storage.SortedLeagues[0].Rating:N0}";
        Assert.Equal((limit, limit), (league.View!.GetText(TextRole.Counter)!.Value, league.View.GetText(TextRole.Rating)!.Value));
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
        // The first icon in the row belongs to the first entry of ViewCells, which is looked up
        // below to get the expected title.
        var item = league.View!.GetContainer(ContainerRole.SpecialCellItemsRow)!.Instances[0].Get<ReferenceView>()!;
        Click(item.GetButton(ButtonRole.Info)!, ButtonRole.Info);
        var cell = User.Storage.SpecialCells[((LeagueData)league.Data).League.SpecialCellsOptions.ViewCells[0]];
        Assert.StartsWith($"{cell.Title}\n", WaitFor(ScreenType.InfoBubble).GetText(TextRole.Tip)!.Value);

        // When the mouse wheel moves the ladder, the explanation would point at something else.
        var place = list.ScrollPosition;
        var turn = new ScriptedHand(Stage).TurnWheel(list.Node.Rect!.WorldBox.Max - new Vector2(20f, 20f), -1);
        // Both conditions are needed: the turn of the wheel must be over, and the list must really
        // have moved. Otherwise the bubble could be checked too early.
        Until(() => turn.IsCompleted && list.ScrollPosition != place, "the ladder's movement");
        Assert.False(ScreenType.InfoBubble.IsOpened());
    }

    [Fact]
    public void A_league_with_many_cards_shows_each_of_them_once()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.League);
        WaitFor(ScreenType.Leagues);
        // Nothing scrolls here, so the test relies on the ladder opening with the first league
        // displayed. Its view is used below without a check.
        var league = Rows().First(static row => row.Data is LeagueData { Number: 1 });
        var cards = new[] { ContainerRole.FirstItemsRow, ContainerRole.SecondItemsRow }
            .SelectMany(role => league.View!.GetContainer(role)!.Instances).Where(static card => card.IsActive)
            .Select(static card => card.Get<ReferenceView>()!.GetImage(ImageRole.Avatar)!.Sprite!.Name).ToList();
        // The sorted lists are compared with their duplicates, so a card that is missing or shown
        // twice fails, while its place in the two rows doesn't matter.
        Assert.Equal(User.Storage.SortedLeagues[0].Cards.Select(id => User.Storage.Cards[id].AvatarSq).Order(), cards.Order());
    }

    [Fact]
    public void The_seasons_chest_shows_which_cards_may_be_missing()
    {
        StartWithRating(4000);
        var league = User.Storage.FindMyLeague(User)!;
        // These are the content's own objects. Their chances are changed before the window opens,
        // so that it has a certain and an uncertain line to show.
        var cards = league.EndSeasonLootbox!.DropCards.Find(line => line.LeagueId == league)!.Cards;
        (cards[0].Chance, cards[^1].Chance) = (1f, 0.5f);
        ScreenType.SeasonLeagueChest.Open();
        var labels = FindLabels(WaitFor(ScreenType.SeasonLeagueChest).Node);
        // Makes sure that both kinds of lines exist; otherwise the check below could pass without
        // ever testing one of the texts.
        Assert.Equal([false, true], cards.Select(static line => line.Chance >= 1).Distinct().Order());
        // A count of 3 is expected as "x3" if the chance is at least 1, and as "x0 - x3" if it is
        // lower.
        Assert.All(cards, line => Assert.Contains(labels, label => label.Text == (line.Chance >= 1 ? "" : "x0 - ") + $"x{line.Count}"));
    }

    [Fact]
    public void A_reward_that_the_server_refuses_isnt_given_and_the_next_one_can_be_taken()
    {
        StartAtHome();
        var (reward, next) = (FindMoney(MoneyId.Gold), Rewards.Where(IsMoney).ElementAt(1));
        SetRating(reward.Rating);
        var before = Holdings();
        Press(ScreenType.Home, ButtonRole.League);
        WaitFor(ScreenType.Leagues);
        // Only the client's value is raised. The ladder now offers the next reward, while the
        // server still knows the lower rating and refuses it.
        User.RatingMax.Value = next.Rating;
        Take(next.Rating);
        Until(() => Errors.Exists(static error => error.Contains("NO_REWARD")), "the refusal");
        // After the refusal, the client must return to the rating that the server knows, or the
        // ladder would go on offering the reward.
        Until(() => User.RatingMax.Value == reward.Rating, "the truth");
        Assert.Equal(before, Holdings());
        Take(reward.Rating);
        var gold = before.Gold + reward.Bonus.Sum(MoneyId.Gold);
        Until(() => User.Gold.Value == gold, "the gold");
        StepSeconds(2f);
        EndGame();
        StartAtHome();
        // Only the gold may differ from the holdings at the beginning, and only by the bonus of
        // the reward that was granted.
        Assert.Equal(before with { Gold = gold }, Holdings());

        static bool IsMoney(Leagues.OnceRewardData reward) => reward.Bonus!.Elements[0].Data.DataIsMoney;
    }

    [Fact]
    public void A_reward_that_was_requested_when_the_connection_broke_is_given_once()
    {
        StartAtHome();
        var reward = FindMoney(MoneyId.Gold);
        SetRating(reward.Rating);
        var before = Holdings();
        var gold = before.Gold + reward.Bonus.Sum(MoneyId.Gold);
        Press(ScreenType.Home, ButtonRole.League);
        WaitFor(ScreenType.Leagues);
        // The ladder is already open when the server goes away, so the touch below sends a request
        // that gets no answer.
        KillServer();
        Touch(reward.Rating);
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();

        // The player doesn't touch the reward again. The game repeats the request by itself.
        Until(() => User.Gold.Value == gold, "the gold");
        // Leaves time for a second grant to arrive, which the comparison after the restart would
        // then reveal.
        StepSeconds(2f);
        EndGame();
        StartAtHome();
        Assert.Equal(before with { Gold = gold }, Holdings());
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void StartWithRating(int rating)
    {
        StartAtHome();
        SetRating(rating);
    }

    /// <summary>
    /// Returns only when the client knows the new rating, so that callers can open the ladder at
    /// once.
    /// </summary>
    private void SetRating(int rating)
    {
        RunCommands($"set_rating {rating}");
        Until(() => User.RatingMax.Value == rating, "the rating");
    }

    /// <summary>Returns the ladder's first reward of a kind.</summary>
    private Leagues.OnceRewardData Find(Func<Bonus, bool> isWanted) => Rewards.First(reward => isWanted(reward.Bonus!.Elements[0].Data));

    /// <summary>
    /// Find looks only at the first element of a bonus, so gold that comes second isn't found. If
    /// no reward matches, First throws.
    /// </summary>
    private Leagues.OnceRewardData FindMoney(MoneyId currency) => Find(reward => reward.Sum(currency) > 0);

    /// <summary>
    /// Doesn't wait for the reward; the caller has to wait for the value that it expects to change.
    /// </summary>
    private void Take(int rating)
    {
        Assert.True(RowOf(rating).Data.Collectable);
        Touch(rating);
    }

    private void Touch(int rating)
    {
        StepSeconds(0.5f);
        ShowRow(rating);
        Click(RowOf(rating).View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }

    /// <summary>
    /// Scrolls only if the row is out of sight. The test of the ladder's own movement depends on
    /// this, because a needless jump would change the position that it compares.
    /// </summary>
    private void ShowRow(int rating)
    {
        if (!IsInSight(RowOf(rating)))
        {
            WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Scroller.JumpToDataIndex(Rows().ToList().IndexOf(RowOf(rating)), 0.5f, 0.5f);
            Step();
        }
    }

    /// <summary>
    /// Reads the rows of the open window anew at each call. Callers use positions in this sequence
    /// as data indexes, which holds only as long as OfType leaves nothing out.
    /// </summary>
    private IEnumerable<ScrollerRow<Data>> Rows() => WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Data.OfType<ScrollerRow<Data>>();

    /// <summary>
    /// The centre of the row decides: a row that is cut off at the edge counts as long as its
    /// centre is inside the list. A cell alone isn't enough, since it can lie outside.
    /// </summary>
    private static bool IsInSight(ScrollerRow<Data> row) => row.CellView is { } cell
        && Window.GetWindow(ScreenType.Leagues)!.GetScroller(ScrollerRole.Items)!.Scroller.Node.Rect!.WorldBox.Contains(cell.Node.Rect!.WorldBox.Center);

    /// <summary>
    /// The row of a league can have the same rating as a reward, so league rows are left out.
    /// Throws if no reward has this rating.
    /// </summary>
    private ScrollerRow<Data> RowOf(int rating) => Rows()
        .First(row => row.Data.Rating == rating && row.Data is not LeagueData);

    private (int Gold, int Gems, int Cards) Holdings() => (User.Gold.Value, User.Gems.Value, CountCards());
}
