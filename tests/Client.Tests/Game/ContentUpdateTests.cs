/*
 * Runs the game against its own server, changes the server's content files, and checks which
 * values the game holds afterwards. ChangeServer points the server at OwnContent, so an edit in
 * that folder is what the server offers next. The tests then bring the edit into the game in one
 * of three ways: a console command through Run, a new login at a restarted server, or EndGame
 * followed by StartAtHome. Storage and the objects below it show whether the new content has
 * arrived.
 */
using System.Globalization;
using Kesh.Client.Battle.Match;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.App;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Server;
using Kesh.Simulation.Definitions;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests what happens when authors change the content while the game is running.</summary>
public sealed class ContentUpdateTests : GameFixture
{
    [Fact]
    public void A_running_game_can_load_new_content_but_not_during_a_battle()
    {
        StartAtHome();
        // This reference is held across the updates. The later checks read the same object, so
        // they pass only if loading fills the existing settings instead of replacing them.
        var settings = Get<Storage>().GameSettings;
        // Nothing has changed yet, so the command fails and writes the first of the three errors
        // expected at the end.
        Assert.False(Run("update_content"));
        ScreenType.Settings.Open();
        // Makes sure that 9 isn't the old value already, or the check after the update would prove
        // nothing.
        Assert.NotEqual(9f, Get<FightContent>().UnitsVerticalOffset);
        ChangedContent.Change(OwnContent, ("maxRoundsCount", 2), ("unitsVerticalOffset", 9));
        // Only the game settings have changed, so asking for the cards alone finds nothing new and
        // must leave the edited settings unloaded.
        Assert.False(Run("update_content cards"));
        Assert.NotEqual(2, settings.MaxRoundsCount);
        Assert.True(Run("update_content"));
        Assert.Equal((2, 9f), (settings.MaxRoundsCount, Get<FightContent>().UnitsVerticalOffset));
        // The settings screen was opened before the update. Loading has to close it and lead back
        // to the home screen.
        WaitFor(ScreenType.Home);
        Assert.False(ScreenType.Settings.IsOpened());

        // The next start must not mistake the new file for a damaged one.
        ChangedContent.Change(OwnContent, ("maxRoundsCount", 3));
        Assert.True(Run("update_content gameSettings"));
        EndGame();
        StartAtHome();
        Assert.Equal(3, Get<Storage>().GameSettings.MaxRoundsCount);
        Assert.DoesNotContain(Log, static line => line.Contains("damaged", StringComparison.Ordinal));

        ChangedContent.Change(OwnContent, ("maxRoundsCount", 4));
        Run("pve");
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        // The file now says 4, but the update is refused because the battle is running, so the
        // loaded value stays 3.
        Assert.False(Run("update_content"));
        Assert.Equal(3, Get<Storage>().GameSettings.MaxRoundsCount);
        Assert.Equal(
            ["#console# The server has nothing new", "#console# The server has nothing new", "#console# it works only on base"], Errors);
    }

    [Fact]
    public void Looking_up_a_phrase_again_finds_its_new_text()
    {
        StartAtHome();
        Assert.True(Run("phrase Settings_title"));
        // The file is edited without an update_content afterwards, so the second phrase command
        // has to find the new text by itself.
        var file = Path.Combine(OwnContent, "Storage/shr/a/ru/phrases.amf");
        var phrases = Amf.Decode(File.ReadAllBytes(file));
        phrases.Content.Values.First(static phrase => phrase.GetString("code") == "Settings_title")["title"] = "Выбор";
        File.WriteAllBytes(file, phrases.Encode());
        Assert.True(Run("phrase Settings_title"));
        Assert.Contains("Settings_title: Выбор", Log);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_with_better_cards_than_the_new_content_has_levels_for_can_still_fight()
    {
        StartAtHome();
        RunCommands("add_soft 1000000", "all_cards", "set_cards_level 4");
        // The command counts levels from 1 and LevelIndex counts from 0, so level 4 is index 3.
        Assert.All(User.AvailCards, static card => Assert.Equal(3, card.LevelIndex));
        EndGame();
        ChangeContent("en/cardRarity.amf", static rarities =>
        {
            foreach (var rarity in rarities.Content.Values)
            {
                // The first upgrade is taken out before the array is replaced by an empty one,
                // then becomes its only element.
                var first = rarity["upgrades"].ToList()[0];
                (rarity["upgrades"] = Amf.NewArray()).Add(first);
            }
        });
        StartAtHome();
        // One remaining upgrade leaves the indexes 0 and 1, so cards at index 3 come down to 1.
        Assert.All(User.AvailCards, static card => Assert.Equal(1, card.LevelIndex));

        Streams.Raise(UiEvent.StartDuelFightWithBotId, 2);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the first round");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Authors move the start of the running season to a later day, until which the previous season is shown. The game
    /// is still open when the season starts again.
    /// </summary>
    [Fact]
    public void A_season_whose_start_is_moved_continues_in_an_open_game()
    {
        // Read once and used for both schedules, so the second start is exactly four days after
        // the first one.
        var now = Clock.GetUtcNow();
        Schedule(now);
        StartAtHome();
        RunCommands("add_tokens 300", "set_rating 900");
        Until(() => (User.BattlePassScores.Value, User.Rating.Value) == (300, 900), "points and rating");
        HearAll();
        Assert.Equal((1, 300, 900), Describe());
        EndGame();
        // The last season now starts in the future. The first one, begun three months ago, is
        // therefore current, and Describe returns index 0 instead of 1.
        Schedule(now.AddDays(4));
        StartAtHome();
        Assert.Equal((0, 300, 900), Describe());
        // The extra minute puts the clock clearly past the moved start, so the season at index 1
        // is current again. Its points and the rating must have survived.
        Pass(TimeSpan.FromDays(4) + TimeSpan.FromMinutes(1));
        StepSeconds(5f);
        HearAll();
        Assert.Equal((1, 300, 900), Describe());
        Assert.False(User.HasLastBattlePassSeasonReward());
        Assert.Empty(Errors);

        // The first season of the authors has begun three months ago, and their last one begins at this time.
        void Schedule(DateTimeOffset start) => ChangeContent("all/seasonSettings.amf", seasons =>
        {
            // Both entries are read before the schedule is replaced below. The new array holds
            // just these two, which is why a season's index can only be 0 or 1.
            var (first, last) = (seasons["schedule"].ToList()[0], seasons["schedule"].ToList()[^1]);
            (first["dateTime"], last["dateTime"]) = (Format(now.AddMonths(-3)), Format(start));
            var schedule = seasons["schedule"] = Amf.NewArray();
            schedule.Add(first);
            schedule.Add(last);
        });

        static string Format(DateTimeOffset time) => time.ToString("dd-MM HH:mm:ss", CultureInfo.InvariantCulture);

        (int Season, int Points, int Rating) Describe()
        {
            var seasons = User.Storage.SeasonSettings;
            return (seasons.Schedule.IndexOf(seasons.GetCurrentSeason(Get<ServerTime>().UtcNow)!), User.BattlePassScores.Value, User.Rating.Value);
        }
    }

    /// <summary>
    /// The server pairs only players whose games have the same content, because their fights must be the same. So a
    /// game reports the content that it has, until it has loaded the new one.
    /// </summary>
    [Fact]
    public void A_game_that_logs_in_again_at_a_server_with_newer_content_loads_this_content()
    {
        StartAtHome();
        var content = Get<SessionManager>().Session!.Esrv!.Tag;
        KillServer();
        ChangedContent.Change(OwnContent, ("maxRoundsCount", 2));
        StartServer();
        Stage.IsMinimized = true;
        Step();
        Stage.IsMinimized = false;
        Until(() => Log.Contains("#esrv# OnReconnectAuthSuccess"), "the connection");
        // Checked right after the login and before the wait below: the game must still report the
        // tag of the content that it has, not the server's newer one.
        Assert.Equal(content, Get<SessionManager>().Session!.Esrv!.Tag);
        Until(() => Get<SessionManager>().Session!.Esrv!.Tag != content, "the new content");
        WaitFor(ScreenType.Home);
        Assert.Equal(2, Get<Storage>().GameSettings.MaxRoundsCount);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true, ContentFolder = OwnContent };

    private bool Run(string command)
    {
        // The command runs as a task. Its result is read only after Until has seen it complete, so
        // reading it can't block.
        var running = DebugLogConsole.ExecuteCommand(command);
        Until(() => running.IsCompleted, command);
        return running.Result;
    }
}
