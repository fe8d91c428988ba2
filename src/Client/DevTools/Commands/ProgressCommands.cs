/*
 * Registers console commands that set ratings, castle level, experience and tutorial progress, and
 * that collect outstanding rewards. The setters check the number against the content in Storage
 * where it has a limit, then send one command and wait for the reply through Ask. The collecting
 * commands walk through stages or leagues, skip what UserInfo lists as collected, and ask for the
 * rest through Collect, which also credits the reply to the player.
 */
using Kesh.Client.Platform.Ads;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Net.Commands;

namespace Kesh.Client.DevTools.Commands;

/// <summary>
/// Commands that change the player's progress in the leagues, the castle, the battle pass and the tutorial.
/// </summary>
internal static class ProgressCommands
{
    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    private static Storage Storage => ConsoleCommands.Get<Storage>();

    public static void Register()
    {
        ConsoleCommands.Add("skip_tutor", "skip tutorial", SkipTutorial, ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add(
            "collect_bp_rewards", "collect given number of battle pass rewards (without checks)", CollectBattlePassRewards,
            ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add(
            "collect_league_rewards", "collect league rewards up to given rating (inclusively)", CollectLeagueRewards,
            ConsoleCategory.Common, ConsoleSection.Profile);
        ConsoleCommands.Add("set_rating", "Назначить текущий и максимальный рейтинг", CommandSetRating);
        ConsoleCommands.Add("set_current_rating", "Назначить текущий рейтинг", static (int rating) =>
        {
            DemandRating(rating);
            return new SetSkillCommand((Storage.GameSettings.SkillLeagueRating!.Code, rating)).Ask();
        });
        ConsoleCommands.Add("set_exp", "set castle experience", static (int experience) => experience >= 0
            ? new SetCastleExperienceCommand(experience).Ask()
            : throw new CommandRefused("Nobody has less experience than 0"));
        ConsoleCommands.Add("set_level", "set castle level", SetCastleLevel);
        // Sends both commands without waiting between them, so the second is under way before the
        // first is answered. The console command ends when both have replied.
        ConsoleCommands.Add("test_double_cmd", "test_double_cmd", static () => Task.WhenAll(
            new VideoViewedCommand("fake", (int)VideoAdResult.Rewarded).Ask(), new VideoViewedCommand("fake", (int)VideoAdResult.UserCancel).Ask()));
    }

    /// <summary>
    /// Sets the current and the highest rating in one command, so the two agree afterwards.
    /// set_current_rating sends just the first of them.
    /// </summary>
    public static Task CommandSetRating(int rating)
    {
        DemandRating(rating);
        var settings = Storage.GameSettings;
        return new SetSkillCommand((settings.SkillLeagueRating!.Code, rating), (settings.SkillLeagueRatingMax!.Code, rating)).Ask();
    }

    private static void DemandRating(int rating)
    {
        // Takes the last league as the highest, which relies on SortedLeagues being in ascending
        // order and not empty. Both 0 and the highest rating itself are allowed.
        var highest = Storage.SortedLeagues[^1].Rating;
        if (rating < 0 || rating > highest)
        {
            throw new CommandRefused($"Ratings go from 0 to {highest}");
        }
    }

    private static Task SetCastleLevel(int level)
    {
        // Takes the maximum instead of the last entry, so the order of the levels doesn't matter.
        var highest = Storage.CastleSettings.Levels.Max(static known => known.Level);
        return level >= 1 && level <= highest
            ? new SetCastleLevelCommand(level).Ask()
            : throw new CommandRefused($"The castle has levels from 1 to {highest}");
    }

    private static async Task SkipTutorial()
    {
        // The index counts from 0, so the count is one past the last phase: with 12 phases, 0 to
        // 11 are real and 12 means finished.
        var end = ConsoleCommands.Get<TutorialManager>().TutorialPhases.Count;
        User.TutorialPhaseIndex.Value = end;
        // Waits for the reply before reloading; if the server refuses, the exception ends the
        // command here and no reload follows.
        await new SetTutorialPhaseCommand(end).Ask();
        await Waits.WaitFrames(5);
        await DebugLogConsole.ExecuteCommand("reload");
    }

    /// <summary>
    /// Collects rewards of the battle pass. The server decides which of them the player has reached. Premium rewards
    /// need the premium pass.
    /// </summary>
    private static async Task CollectBattlePassRewards(int count)
    {
        if (count < 1)
        {
            throw new CommandRefused($"{count} rewards are none to collect");
        }

        var season = Storage.SeasonSettings.GetBattlePassSeason(ConsoleCommands.Get<ServerTime>().UtcNow);
        var (free, premium) = (0, 0);
        // Without a current season the list is empty, and the command ends without collecting
        // anything.
        foreach (var stage in season?.Stages ?? [])
        {
            // Free and premium rewards are counted apart, and the loop ends as soon as either
            // count is reached. With a count of 2 and both kinds open everywhere, it takes two
            // stages and four rewards.
            if (free >= count || premium >= count)
            {
                return;
            }

            var asked = new List<Task>();
            if (!User.CollectedBattlePassRewards.Contains(stage.Points))
            {
                free++;
                asked.Add(Collect(new BattlePassRewardCollectCommand(stage.Points, false)));
            }

            if (User.WithPremium && !User.CollectedBattlePassPremiumRewards.Contains(stage.Points))
            {
                premium++;
                asked.Add(Collect(new BattlePassRewardCollectCommand(stage.Points, true)));
            }

            // Both requests of a stage run together. If no answer comes within the limit of
            // WaitShortly, the loop goes on to the next stage; a refusal by the server is thrown
            // again here and ends the command.
            await Task.WhenAll(asked).WaitShortly();
        }
    }

    private static async Task CollectLeagueRewards(int limit)
    {
        if (limit < 1)
        {
            throw new CommandRefused($"Up to a rating of {limit} there are no rewards");
        }

        // Rewards above the player's highest rating aren't asked for: with a limit of 3000 and a
        // highest rating of 1200, it stops at 1200, inclusive.
        var reached = Math.Min(limit, User.RatingMax.Value);
        foreach (var reward in Storage.SortedLeagues.SelectMany(static league => league.RatingRewards).Where(reward => reward.Rating <= reached))
        {
            if (!User.CollectedRatingRewards.Contains(reward.Rating))
            {
                await CollectFor(reward.Rating).WaitShortly();
            }
        }

        static async Task CollectFor(int rating)
        {
            await Collect(new LeagueRewardCollectCommand(rating));
            // Raised only after Collect has credited the rewards, so subscribers find them in
            // UserInfo. A refusal skips the event.
            Streams.Raise(UiEvent.ClientHandlerGetLeagueReward, rating);
        }
    }

    /// <summary>
    /// Ask throws if the server refuses, so nothing is credited without a confirmed reply.
    /// </summary>
    private static async Task Collect(CommandBase command)
    {
        User.TakeRewards(await command.Ask());
    }
}
