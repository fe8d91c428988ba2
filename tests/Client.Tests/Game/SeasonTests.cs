/*
 * Plays through a season in one long test, and checks in a second one that a week of daily rewards
 * survives the change of season. The long test runs in parts that build on each other: each leaves
 * the player at home, and BeginsAnew compares the state before and after a restart of both game
 * and server. Rewards are taken with the real buttons, while rating, points and gems come from
 * commands and the end of the season from moving the clock.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.BattlePass;
using Kesh.Client.Meta.Features.LeagueLadder;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Client.User.Quests;
using Kesh.Content.Economy;
using Kesh.Core.Time;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Plays a whole season with the game's buttons, from the first quest to the letters after its end. After each part,
/// the game and the server restart, and everything that the player has received must still be there.
/// </summary>
public sealed class SeasonTests : GameFixture
{
    private Leagues FirstSeasonLeague => User.Storage.LeagueSettings.SeasonsStartLeague!;

    /// <summary>Rating of the player before the season ends. It belongs to a league that they lose then.</summary>
    private int Rating => FirstSeasonLeague.Rating + 100;

    /// <summary>
    /// Looked up by the server's time at each use, so it changes to the next season as soon as this
    /// one ends. Code that spans the end must keep its own reference.
    /// </summary>
    private BattlePassSeason Season => User.Storage.SeasonSettings.GetCurrentSeason(Get<ServerTime>().UtcNow)!.BattlePassRewards!;

    [Fact]
    public void Everything_that_a_season_gives_remains_after_a_restart()
    {
        Tweaks.Instance.AutoPlay = true;
        StartAtHome();
        // The order of the parts matters. The ladder and the pass leave rewards behind on purpose,
        // and the season's end and the letters later pay out what is left.
        TakeErrands();
        BeginsAnew();
        ClimbTheLadder();
        BeginsAnew();
        TakeBothSidesOfThePass();
        BeginsAnew();
        SeeTheSeasonEnd();
        BeginsAnew();
        ReadLetters();
        BeginsAnew();
        Assert.Empty(Errors);
    }

    /// <summary>The player is in the highest league when the week of daily rewards begins.</summary>
    [Fact]
    public void The_daily_rewards_of_a_week_stay_as_they_were_shown_when_the_season_ends()
    {
        StartAtHome();
        var leagues = User.Storage.SortedLeagues;
        Run($"set_rating {leagues[^1].GetRatingToAchieve()}");
        Until(() => User.Storage.FindMyLeague(User) == leagues[^1], "the league");
        // Three claims make the fourth day, index 3, the next one to be taken. Its amount is read
        // below for the highest league, while the player is still in it.
        for (var day = 1; day <= 3; day++)
        {
            new GetDailyRewardCommand().Send();
            Pass(TimeSpan.FromDays(1));
        }

        var (currency, count) = User.Storage.DailyRewards[User.DailyRewardId.Value].Rewards[3].Read(leagues[^1]);
        var chest = User.Storage.DailyRewards[User.DailyRewardId.Value].Rewards[^1].RewardsAsLootbox!.LootboxId!;
        var rest = GetTimeToNextSeason();
        EndGame();
        // The clock moves while the game is closed, so the player learns of the season's end only
        // at the next start.
        Clock.Advance((float)rest.TotalSeconds);
        Tweaks.Instance.SkipPopupsOnStart = true;
        StartGame();
        LookAtRewards();
        WaitFor(ScreenType.Home);
        // Makes sure that the league was really lost. If it weren't, unchanged rewards would prove
        // nothing.
        Assert.NotEqual(leagues[^1].Id, User.Storage.FindMyLeague(User)!.Id);
        ScreenType.DailyBonus.Open();
        var window = WaitFor(ScreenType.DailyBonus);
        var (fourth, role) = (window.GetContainer(ContainerRole.Common)!.Instances[3], currency == null ? TextRole.RandomCardCount : TextRole.MoneyCount);
        Assert.EndsWith($"{count:N0}", fourth.Get<ReferenceView>()!.GetText(role)!.Value);
        // The chest of the last day has a line for each league. The window must go on showing the
        // count from the old league's line.
        var cards = chest.DropCards.Find(line => line.LeagueId?.Id == leagues[^1].Id)!.SortedCards[0].Count;
        Assert.EndsWith($"{cards}", window.GetContainer(ContainerRole.Legend)!.Instances[0].Get<ReferenceView>()!.GetText(TextRole.Count)!.Value);
        var owned = CountOwned();
        new GetDailyRewardCommand().Send();
        HearAll();
        Assert.Equal(owned + count, CountOwned());

        int CountOwned() => currency is { } money ? User.Money[(int)money].Value : CountCards();
    }

    /// <summary>Skips the windows after a battle, so that the game returns home by itself.</summary>
    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private void TakeErrands()
    {
        CompleteErrand();
        Run("complete_career_quest");
        WaitFor(ScreenType.Home);
        StepSeconds(0.5f);
        Click(Window.GetWindow(ScreenType.Home)!.GetInnerRef(InnerRefRole.Quests)!.GetButton(ButtonRole.Quests)!, ButtonRole.Quests);
        WaitFor(ScreenType.Quests);
        // Only the first and third tabs must have something to take. The seasonal one may have
        // nothing finished, so its result isn't checked.
        Assert.True(TakeAll(ContainerRole.Items) > 0);
        Press(ScreenType.Quests, ButtonRole.Seasonal);
        Step(2);
        Assert.Equal(User.GetQuests(QuestInfo.QuestTypeE.Season).Count, Rows(ContainerRole.Items).Count);
        TakeAll(ContainerRole.Items);
        Press(ScreenType.Quests, ButtonRole.Challenge);
        Assert.True(TakeAll(ContainerRole.ChallengeItems) > 0);
        Press(ScreenType.Quests, ButtonRole.Exit);
    }

    /// <summary>
    /// Takes rewards until no visible row has an active button, and returns how many there were.
    /// The rows are read anew in each round, because taking one changes the list. Each round waits
    /// until the player's state has changed, so that the same reward isn't clicked twice.
    /// </summary>
    private int TakeAll(ContainerRole role)
    {
        for (var taken = 0; ; taken++)
        {
            // After a stage's last task, the game also shows the reward for the whole stage, so wait for it.
            StepSeconds(1.5f);
            LookAtRewardsIfAny();
            if (Rows(role).Find(static row => row.GetButton(ButtonRole.Take)!.Button.Node.IsActive) is not { } row)
            {
                return taken;
            }

            var before = Everything();
            Click(row.GetButton(ButtonRole.Take)!, ButtonRole.Take);
            Until(() => Everything() != before, "the reward");
        }
    }

    /// <summary>
    /// Leaves out inactive instances, which the container can still hold although the player
    /// doesn't see them.
    /// </summary>
    private static List<ReferenceView> Rows(ContainerRole role) =>
        [
            .. Window.GetWindow(ScreenType.Quests)!.GetContainer(role)!.Instances.Where(static item => item.IsActive)
                .Select(static item => item.Get<ReferenceView>()!)
        ];

    /// <summary>
    /// Takes only the first two rewards of the league ladder, so that some are left for the letter at the end of the
    /// season.
    /// </summary>
    private void ClimbTheLadder()
    {
        Run($"set_rating {Rating}");
        Until(() => User.RatingMax.Value == Rating, "the rating");
        Press(ScreenType.Home, ButtonRole.League);
        for (var taken = 1; taken <= 2; taken++)
        {
            // Reads the rows from the list's data and not from the visible cells. The query runs
            // only at the click below, after the half second, and so sees the rows as they are
            // then. The chosen row needs a view, so it has to be in sight.
            var rows = WaitFor(ScreenType.Leagues).GetScroller(ScrollerRole.Items)!.Data.OfType<ScrollerRow<Data>>();
            StepSeconds(0.5f);
            Click(rows.Last(static row => row.Data.Collectable).View!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
            Until(() => User.CollectedRatingRewards.Count == taken, "the reward");
            LookAtRewardsIfAny();
        }

        Press(ScreenType.Leagues, ButtonRole.Exit);
    }

    /// <summary>
    /// Buys the premium pass and one stage, and takes four rewards. Then gives the player more points than the last
    /// stage needs, because extra points also earn rewards.
    /// </summary>
    private void TakeBothSidesOfThePass()
    {
        var price = User.Storage.BattlePassSettings.StageCost.Data.Money;
        // Gives enough points for the first stage, so that there are rewards to take and a next
        // stage to buy.
        Run($"add_tokens {Season.Stages[0].Points}");
        Run($"add_hard {price}");
        Until(() => User.Gems.Value >= price, "gems");
        Press(ScreenType.Home, ButtonRole.BattlePass);
        Press(ScreenType.BattlePass, ButtonRole.Upgrade);
        Press(ScreenType.PremiumPassOffer, ButtonRole.PremiumBuy);
        Press(ScreenType.PhoneStore, ButtonRole.Ok);
        Until(() => User.WithPremium, "the premium pass");
        WaitFor(ScreenType.BattlePass);
        StepSeconds(5f);
        // Noted before the purchase, because a bought stage shows only as a rise in points.
        var points = User.BattlePassScores.Value;
        Click(Cells().First(static cell => cell.Data!.LockedCanBuyLevel.Value).Refs.GetButton(ButtonRole.Pay)!, ButtonRole.Pay);
        Press(ScreenType.BpLevelBuy, ButtonRole.Ok);
        Until(() => User.BattlePassScores.Value > points, "the next stage");
        for (var taken = 1; taken <= 4; taken++)
        {
            WaitFor(ScreenType.BattlePass);
            StepSeconds(2.5f);
            // Goes through the visible cells and looks at the left reward of each before the right
            // one. The first that can be collected is taken.
            var reward = Cells().SelectMany(static cell => (BpRewardView[])[cell.RewardItemLeft, cell.RewardItemRight])
                .First(static view => view.Data!.Collectable.Value);
            Click(reward.Refs.GetButton(ButtonRole.Pick)!, ButtonRole.Pick);
            Until(() => User.CollectedBattlePassRewards.Count + User.CollectedBattlePassPremiumRewards.Count == taken, "the reward");
            LookAtRewardsIfAny();
        }

        // Without this check, the four rewards could all have come from the free side and the test
        // would miss the premium one.
        Assert.NotEmpty(User.CollectedBattlePassPremiumRewards);
        Press(ScreenType.BattlePass, ButtonRole.Exit);
        // Four bonus levels beyond the last stage. With 1000 points for that stage and 200 for
        // each bonus level, this is 1800. The command adds to the points that the player already
        // has, so the wait is for more than this number.
        var end = Season.Stages[^1].Points + (4 * Season.BonusLevelPoints);
        Run($"add_tokens {end}");
        Until(() => User.BattlePassScores.Value > end, "the end of the pass");
    }

    /// <summary>
    /// The scroller has cells only for what is in view, so rewards further down aren't found here.
    /// Cells of other kinds are dropped.
    /// </summary>
    private static IEnumerable<BpRewardCellView> Cells() => Window.GetWindow(ScreenType.BattlePass)!.GetScroller(ScrollerRole.Items)!.Scroller.ShownCells
        .Select(static cell => cell.Node.Get<BpRewardCellView>()).OfType<BpRewardCellView>();

    private void SeeTheSeasonEnd()
    {
        var season = Season;
        // Counts the full bonus levels: with 1900 points, a last stage at 1000 and 200 for each
        // level, 900 / 200 gives 4.
        var levels = (User.BattlePassScores.Value - season.Stages[^1].Points) / season.BonusLevelPoints;
        // Each stage has two rewards, one on each side. With 30 stages and four rewards taken, 56
        // are left.
        var left = (season.Stages.Count * 2) - User.CollectedBattlePassRewards.Count - User.CollectedBattlePassPremiumRewards.Count;
        // The profile stays open while the season ends, to show that the text in an open window
        // follows the change.
        Press(ScreenType.Home, ButtonRole.Open);
        var highest = WaitFor(ScreenType.UserProfile).GetText(TextRole.MaxRating)!;
        Assert.Equal($"{Rating:N0}", highest.Value);
        Pass(GetTimeToNextSeason());
        Until(() => User.RatingMax.Value == FirstSeasonLeague.GetRatingToAchieve(), "the season's end");
        Assert.Equal($"{FirstSeasonLeague.GetRatingToAchieve():N0}", highest.Value);
        Press(ScreenType.UserProfile, ButtonRole.Exit);

        // The player gets a chest for the league in which they ended the season. Other windows may appear before it.
        Until(
            () =>
            {
                CloseGreeting();
                return ScreenType.Reward.IsOpened();
            },
            "the season's chest");
        LookAtRewards();
        WaitFor(ScreenType.Home);
        Assert.Equal((0, false), (User.BattlePassScores.Value, User.WithPremium));

        // Read after the season's chest has been taken, so that its contents don't mix with the
        // compensation that is checked below.
        var gold = User.Gold.Value;
        Press(ScreenType.Home, ButtonRole.BattlePass);
        Press(ScreenType.BattlePassPremiumPopup, ButtonRole.Ok);
        LookAtRewards();
        // Each reward that was left is replaced by 50 gold.
        Assert.Equal(gold + (left * 50) + (levels * season.BonusLevelReward.Data.Money), User.Gold.Value);
        Press(ScreenType.BattlePass, ButtonRole.Exit);
    }

    /// <summary>
    /// Opens all letters and takes their gifts. One letter contains rewards that the player had left on the league
    /// ladder.
    /// </summary>
    private void ReadLetters()
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, ButtonRole.Mail);
        var gifts = 0;
        while (User.MailBox.Exists(letter => letter.NeedsAttention && letter.DateEnd > Get<ServerTime>().UtcNow))
        {
            // Each round opens the top letter and removes it at the end, which brings the next one
            // to the top. Without the removal, the loop would open the same letter again.
            var first = WaitFor(ScreenType.MailList).GetScroller(ScrollerRole.MailListScroller)!.Scroller.ShownCells[0];
            StepSeconds(0.5f);
            Click(first.Node.Get<ReferenceView>()!.GetButton(ButtonRole.OpenMessage)!, ButtonRole.OpenMessage);
            var take = WaitFor(ScreenType.MailMessage).GetButton(ButtonRole.Take)!;
            // Letters without a gift have no active button to take one and are only read and
            // removed.
            if (take.Button.Node.IsActive)
            {
                var before = Everything();
                Press(ScreenType.MailMessage, ButtonRole.Take);
                Until(() => Everything() != before, "the gifts");
                LookAtRewardsIfAny();
                gifts++;
            }

            StepSeconds(1.5f);
            Press(ScreenType.MailMessage, ButtonRole.Remove);
        }

        Assert.True(gifts >= 2);
        Press(ScreenType.MailList, ButtonRole.Exit);
    }

    /// <summary>
    /// The pause gives the command time to have an effect. Callers that need a certain value still
    /// wait for it with Until.
    /// </summary>
    private void Run(string command)
    {
        RunCommands(command);
        StepSeconds(0.5f);
    }

    /// <summary>
    /// Needs the player to be at home or on the way there. The two seconds let rewards and messages
    /// that are still on their way arrive before the snapshot. The game ends before its server, and
    /// the server is back before the game starts, so the state compared afterwards must have been
    /// stored by then.
    /// </summary>
    private void BeginsAnew()
    {
        WaitFor(ScreenType.Home);
        StepSeconds(2f);
        var (before, letters) = (Everything(), Letters());
        EndGame();
        KillServer();
        StartServer();
        StartAtHome();
        Assert.Equal(before, Everything());
        Assert.Equal(letters, Letters());

        // Joins each letter's id with its earned flag, such as "3True 7False". Sorting makes the
        // comparison independent of the order in which the letters are loaded.
        string Letters() => string.Join(' ', User.MailBox.Select(static letter => $"{letter.LetterId}{letter.IsEarned.Value}").Order());
    }
}
