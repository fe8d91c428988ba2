/*
 * Runs duels against bots by raising events, while AutoPlay makes the player's moves. A
 * subscription collects the result of each finished battle in _results. A typical test starts at
 * home, calls StartRound to reach a preparation, disturbs the battle and then calls WaitForHome
 * with the number of results expected since the test began. Battle, Settings and Figures look up
 * the current objects on each access, so read them only after home or the battle has been reached.
 * Settings must be changed before the duel starts.
 */
using Kesh.Client.App.Unwatched;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Net.Commands;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests duels against a bot. Usually, another bot plays for the player.</summary>
public sealed class DuelTests : GameFixture
{
    /// <summary>
    /// Results in the order in which they arrived. The list isn't emptied when a test restarts the
    /// game, so indices and counts refer to the whole test.
    /// </summary>
    private readonly List<PlayerBattleFinishData> _results = [];
    private readonly IDisposable _subscription;

    public DuelTests()
    {
        Tweaks.Instance.AutoPlay = true;
        // The list gets a new object made from the event's fields, not the raised object itself.
        // Of the opponent, only the nickname is taken over.
        _subscription = Streams.Subscribe<PlayerBattleFinishData>(
            NetPlayerEvent.BattleFinish,
            data => _results.Add(PlayerBattleFinishData.Create(
                data.RoundHistory, data.BattleWinnerType, data.BattleResult, new OpponentInfo(data.OpponentNick, 0, 0))));
    }

    private BattleContext Battle => Get<BattleContext>();

    private GameSettings Settings => User.Storage.GameSettings;

    private List<int> Bots => User.Storage.FindBots().ConvertAll(static bot => bot.Id);

    /// <summary>
    /// Lives, castle health and summons of both sides. They belong to the scene, so they exist only
    /// during a battle, and each battle has its own.
    /// </summary>
    private PlayerManager Figures => GetInScene<PlayerManager>();

    public override void Dispose()
    {
        // Ends the subscription first, so nothing is added to the results while the base class
        // shuts the game down.
        _subscription.Dispose();
        base.Dispose();
    }

    [Fact]
    public void Each_duel_goes_through_its_rounds_and_leads_home_again()
    {
        StartAtHome();
        for (var fight = 1; fight <= 2; fight++)
        {
            // Rating before this fight. The second pass must compare with the value after the
            // first fight, so it is read inside the loop.
            var rating = User.Rating.Value;
            Streams.Raise(UiEvent.FightButtonClick, FightMode.Duel);
            WaitForHome(fight);
            var result = _results[^1];
            // Nobody can win in fewer rounds than the needed wins. With 3 wins needed and 7 rounds
            // at most, 3 to 7 entries are accepted.
            Assert.InRange(result.RoundHistory.Count, Settings.WinRoundsCount, Settings.MaxRoundsCount);
            Assert.Equal(result.BattleResult, LogicUtils.ToBattleResultType(result.BattleWinnerType, Simulation.Units.Team.Blue));
            Assert.Equal(fight, User.FightsCount.Value);
            // The rating must rise after a victory and only then. A defeat or a draw may lower it
            // or leave it as it is.
            Assert.Equal(result.BattleResult == FightResultType.Victory, User.Rating.Value > rating);
        }

        Assert.Empty(Errors);
    }

    [Fact]
    public void The_server_receives_the_whole_course_of_a_duel()
    {
        Amf? sent = null;
        // Only a fight result replaces the stored message. Other commands keep the previous value,
        // so those sent later don't overwrite it.
        using var commands = Streams.Subscribe<CommandBase>(
            SyncEvent.SendEsrvCommand, command => sent = command.IsFightResult ? command.ToAmf() : sent);
        var castles = new List<int>();
        // Adds the full health of the opponent's castle at the end of each round, so that the
        // entry with index 0 belongs to the first round.
        using var rounds = Streams.Subscribe<PlayerEndRoundData>(
            NetPlayerEvent.RoundFinished, _ => castles.Add(Figures.FullOpponentCastleHp.Value));
        StartAtHome();
        // A certain bot is chosen, so the test knows which id the message must contain.
        var bot = Bots[1];
        Streams.Raise(UiEvent.StartDuelFightWithBotId, bot);
        WaitForHome(1);
        var history = _results[0].RoundHistory;
        Assert.Equal((bot, history.Count, "duel"), (sent!.GetInt("botId"), sent.GetInt("roundsCount"), sent.GetString("type")));
        Assert.Equal(history.Count(static winner => winner == WinnerType.Blue), sent.GetInt("winRoundCount"));
        var damages = sent["squadDamage"].ToList();
        foreach (var (index, round) in sent["roundInfo"].ToList().Index())
        {
            // A round that Blue won must carry the player's own id, and any other round must carry
            // 1.
            Assert.Equal(history[index] == WinnerType.Blue ? User.Id.Value : 1, round.GetInt("winner"));
            Assert.True(round.GetDouble("fightDuration") > 1.0 && round.GetDouble("prepareDuration") > 1.0);
            var toCastle = damages.Where(entry => entry.GetBool("damagedCastle") && entry.GetInt("roundIndex") == index)
                .Sum(static entry => entry.GetInt("damage"));
            // The reported rest must match the single hits. A castle with 1000 health and hits of
            // 300 and 200 in this round must have 500 left.
            Assert.Equal(castles[index] - toCastle, round.GetInt("enemyLeftCastleHp"));
        }

        // The list must not only contain hits on the castle, but also damage that the squad took
        // and damage that it dealt to units.
        Assert.Contains(damages, static entry => entry.GetBool("taken"));
        Assert.Contains(damages, static entry => !entry.GetBool("damagedCastle") && !entry.GetBool("taken"));
        Assert.NotEmpty(sent["lastSquad"].ToList());
    }

    /// <summary>
    /// The room returns the last round's result to the master so late that another round would usually have begun.
    /// </summary>
    [Fact]
    public void A_side_without_lives_plays_no_further_round_on_a_slow_line()
    {
        StartAtHome();
        StartRound();
        Figures.OpponentLifes.Value = 1;
        // The line must be cut before the round ends. Otherwise, the result would reach the master
        // at once and nothing would be late.
        var line = CutLine();
        Streams.Raise(DebugEvent.WindRound);
        StepSeconds(3f);
        line.SetResult();
        WaitForHome(1);
        // With one life left, the lost round decides the duel. A second entry would mean that
        // another round was played while the result was held back.
        Assert.Equal([WinnerType.Blue], _results[0].RoundHistory);
    }

    [Fact]
    public void A_fight_waits_while_the_master_does_not_answer()
    {
        StartAtHome();
        StartRound();
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        ((WatchedRoomClient)NetworkUtils.Client).ActsAsGuest = true;
        // First shows that a guest on a working line doesn't wait. The waiting below is therefore
        // caused by the cut line.
        StepSeconds(3f);
        Assert.False(Battle.WaitingForMaster.Value);
        var line = CutLine();
        Until(() => Battle.WaitingForMaster.Value, "the missing answer");
        Until(() => ScreenType.BattleUpdate.IsOpened(), "the notice");
        var frame = GetInScene<Round>().Frame;
        StepSeconds(1.5f);
        // The fight must stand still: after 1.5 seconds, the round is still at the same frame.
        Assert.Equal((frame, true), (GetInScene<Round>().Frame, Battle.WaitingForMaster.Value));
        line.SetResult();
        // A few frames are enough for the held messages to arrive and end the waiting. The notice
        // gets a little longer to close.
        Step(3);
        Assert.False(Battle.WaitingForMaster.Value);
        StepSeconds(0.6f);
        Assert.False(ScreenType.BattleUpdate.IsOpened());
        Assert.True(GetInScene<Round>().Frame > frame);
    }

    /// <summary>
    /// The master's game hangs, but its connection stays alive. After half a minute of waiting, this game continues the
    /// fight alone.
    /// </summary>
    [Fact]
    public void A_fight_continues_without_a_master_that_sends_nothing_for_half_a_minute()
    {
        StartAtHome();
        // Sets the patience to 30 seconds, which the range below relies on.
        User.Storage.CoreSettings.FallbackTimer = 30f;

        // The battle's clock must start well after the game's clock. Otherwise, the test couldn't notice if the game
        // confused them.
        StepSeconds(5f);
        StartRound();
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        StepSeconds(1f);
        ((WatchedRoomClient)NetworkUtils.Client).ActsAsGuest = true;
        var line = CutLine();
        Until(() => Battle.WaitingForMaster.Value, "the missing answer");
        var (frame, time) = (GetInScene<Round>().Frame, Get<BattleTimeManager>().Timestamp);
        Until(() => !Battle.WaitingForMaster.Value, "the end of all patience");
        // The timestamps are in milliseconds, so 30 seconds are 30,000. A second more or less is
        // accepted.
        Assert.InRange(Get<BattleTimeManager>().Timestamp - time, 29_000, 31_000);
        // The held messages arrive only now, after the game has given up waiting. They must not
        // disturb the rest of the fight.
        line.SetResult();
        Until(() => GetInScene<Round>().Frame > frame, "the rest of the fight");
        WaitForHome(1);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Every_result_is_counted_and_rewarded_once()
    {
        StartAtHome();
        var fights = 0;
        Check(FightResultType.Victory, DebugEvent.WinFight);
        Check(FightResultType.Defeat, DebugEvent.LoseFight);
        Check(FightResultType.Nobody, DebugEvent.DrawFight);
        Assert.Empty(Errors);

        // Ends a duel with the given order and compares the result, the number of fights and the
        // gold. The order is raised twice on purpose, to show that the second one has no further
        // effect on the user.
        void Check(FightResultType expected, DebugEvent order)
        {
            var gold = User.Gold.Value;
            StartRound();
            Streams.Raise(order);
            Streams.Raise(order);
            // Both orders produce a result, so the list grows by two for each duel: 2, 4 and 6.
            // The user's number of fights must only go through 1, 2 and 3.
            WaitForHome(2 * ++fights);
            Assert.Equal(expected, _results[^1].BattleResult);
            // The league is looked up with the rating after the fight, which may differ from the
            // one before.
            var league = User.Storage.FindLeagueByRating(User.Rating.Value)!;
            // A draw is expected to pay as much as a victory. Only a defeat has its own reward.
            var money = expected == FightResultType.Defeat ? league.DefeatReward.Money : league.WinReward.Money;
            Assert.Equal((fights, gold + money.Data.Money), (User.FightsCount.Value, User.Gold.Value));
        }
    }

    [Fact]
    public void After_the_last_round_the_side_with_more_lives_has_won()
    {
        StartAtHome();
        (Settings.WinRoundsCount, Settings.MaxRoundsCount) = (3, 2);
        StartRound();
        // The order is raised twice, but only one round may end. The opponent must therefore have
        // lost one of three lives, and the next round must have index 1.
        Streams.Raise(DebugEvent.WindRound);
        Streams.Raise(DebugEvent.WindRound);
        StartRound(1);
        Assert.Equal((3, 2), (Figures.Lifes.Value, Figures.OpponentLifes.Value));

        // Both castles fall in the same frame, so nobody wins the round.
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        Step(2);
        Figures.CastleHp.Value = Figures.OpponentCastleHp.Value = 0;
        // Both sides lose a life, which leaves 2 against 1. The second round was the last one
        // allowed, so Blue wins although nobody has won three rounds.
        WaitForHome(1);
        Assert.Equal([WinnerType.Blue, WinnerType.Nobody], _results[0].RoundHistory);
        Assert.Equal(FightResultType.Victory, _results[0].BattleResult);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_who_leaves_or_is_away_for_too_long_loses_the_duel()
    {
        StartAtHome();
        var gold = User.Gold.Value;
        StartRound();
        // Both events report that the player has left, but together they must give a single
        // defeat. The gold must stay the same, so leaving doesn't even pay the reward for a
        // defeat.
        Streams.Raise(UiEvent.OfflinePlayerEscape);
        Streams.Raise(UiEvent.BattleEscape);
        WaitForHome(1);
        Assert.Equal((FightResultType.Defeat, gold), (_results[0].BattleResult, User.Gold.Value));
        Assert.Empty(Errors);

        // The player comes back from an absence that began before the battle, and then is away for less than ten
        // seconds. Neither of these loses the duel.
        StartRound();
        Streams.Raise(UiEvent.BattleFocusChanged, true);
        // The two absences lie half a second below and above the limit of ten seconds, so a limit
        // that is off by a second would be noticed.
        GoAway(9.5f);
        Step(5);
        Assert.Equal(AppPhase.Battle, Project.AppContext.AppPhase.Value);
        GoAway(10.5f);
        WaitFor(ScreenType.PopupAlert);
        // The first fight was the one that the player left, so the count reaches 2 only if the
        // long absence is counted as well.
        Until(() => User.FightsCount.Value == 2, "the lost fight");

        // The game keeps running during the absence, so its own clock measures the time. The focus
        // comes back at the end, and only then has an absence begun and ended.
        void GoAway(float seconds)
        {
            Streams.Raise(UiEvent.BattleFocusChanged, false);
            StepSeconds(seconds);
            Streams.Raise(UiEvent.BattleFocusChanged, true);
        }
    }

    [Fact]
    public void A_result_that_couldnt_be_sent_is_counted_once_at_the_next_start()
    {
        StartAtHome();
        var rating = User.Rating.Value;
        StartRound();
        // The server must be gone before the fight is won, or it would receive the result
        // directly.
        KillServer();
        Streams.Raise(DebugEvent.WinFight);
        Until(() => _results.Count == 1, "the result");
        // Leaves time for the attempt to send the result, which can't succeed, before the game
        // ends.
        StepSeconds(1f);
        EndGame();
        StartServer();
        StartAtHome();
        var after = User.Rating.Value;
        Assert.True(after > rating);
        Assert.Equal(1, User.FightsCount.Value);
        // Starts the game once more. If the result were still stored, it would be sent again, and
        // the rating or the number of fights would change.
        EndGame();
        StartAtHome();
        Assert.Equal((after, 1), (User.Rating.Value, User.FightsCount.Value));
    }

    [Fact]
    public void A_server_that_comes_back_still_gets_the_result()
    {
        StartAtHome();
        StartRound();
        KillServer();
        Streams.Raise(DebugEvent.WinFight);
        WaitFor(ScreenType.PopupNetworkError);
        // The server must run again before the second attempt, otherwise the same error would
        // follow.
        StartServer();
        TryAgain();

        // If the result takes long to arrive, the player is sent home first and sees a notice.
        Until(() => (User.FightsCount.Value, Project.AppContext.AppPhase.Value) == (1, AppPhase.Base), "the booked fight and home");
        // Waits a while longer, because a second booking of the same result would arrive late and
        // the condition above wouldn't see it.
        StepSeconds(3f);
        Assert.Equal((1, AppPhase.Base), (User.FightsCount.Value, Project.AppContext.AppPhase.Value));
    }

    /// <summary>
    /// The player reports that they are ready while the result of a round is shown. This must not shorten the next
    /// preparation.
    /// </summary>
    [Fact]
    public void Being_ready_between_two_rounds_doesnt_count_for_the_next_one()
    {
        StartAtHome();
        (Settings.WinRoundsCount, Settings.MaxRoundsCount) = (3, 7);
        StartRound();
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        Step(2);
        // Ends the round by destroying the castle. The lost life then shows that the result has
        // been reached and the next preparation hasn't begun.
        Figures.OpponentCastleHp.Value = 0;
        Until(() => Figures.OpponentLifes.Value < Figures.FullOpponentLifes.Value, "the result");
        Streams.Raise(NetGlobalEvent.FightReady, User.Id.Value);
        Streams.Raise(DebugEvent.WindRound);
        // Waiting for the preparation of this round, and then for its fight and the next round,
        // shows that none of them was left out.
        StartRound(1);
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the next fight");
        StartRound(2);
        Streams.Raise(DebugEvent.WinFight);
        WaitForHome(1);
        // The third round was still in preparation when the fight was won, so it adds no entry.
        // Only the two finished rounds are in the history.
        Assert.Equal((WinnerType.Blue, 2), (_results[0].RoundHistory[0], _results[0].RoundHistory.Count));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Taking_back_units_that_were_never_placed_gives_no_extra_cards()
    {
        StartAtHome();
        (Settings.WinRoundsCount, Settings.MaxRoundsCount) = (3, 7);
        StartRound();
        // Gives back 40 units with different ids, none of which was ever placed. If each one were
        // accepted, the next hand would have about 40 summons more.
        for (var i = 0; i < 40; i++)
        {
            Streams.Raise(NetMasterEvent.SellCardUnit, SellCardUnitData.Create(User.Id.Value, new ShopCard { UniqId = i, CardId = User.AvailCards[0].CardId }));
        }

        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        StartRound(1);
        Assert.InRange(Figures.Summons.Value, 1, 9);
    }

    [Fact]
    public void A_new_master_continues_where_the_previous_one_stopped()
    {
        StartAtHome();
        (Settings.WinRoundsCount, Settings.MaxRoundsCount) = (3, 7);
        StartRound();
        // The master changes three times, each time in another phase: in the preparation, during
        // the fight and while a result is shown.
        HandOver();
        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        StepSeconds(6f);
        HandOver();
        Until(() => GetInScene<Round>().Index == 1, "the next round");

        // Each side began with three lives. The round has cost one life, or two if nobody won it.
        var lives = Figures.Lifes.Value + Figures.OpponentLifes.Value;
        Assert.InRange(lives, 4, 5);

        // The master leaves while a result is shown, so it hasn't started the next round yet. The new master must start
        // that round, and only once.
        Streams.Raise(DebugEvent.WindRound);
        Step(5);
        HandOver();
        StepSeconds(1f);
        // The order to end the round costs exactly one life. If 5 were left before, 4 must be left
        // now.
        Assert.Equal((2, lives - 1), (GetInScene<Round>().Index, Figures.Lifes.Value + Figures.OpponentLifes.Value));
        Streams.Raise(DebugEvent.WindRound);
        Step(20);
        Assert.Equal(2, GetInScene<Round>().Index);
        Streams.Raise(DebugEvent.WinFight);
        WaitForHome(1);
        Assert.Empty(Errors);

        // Imitates a change of master by stopping the controller and starting it again with the
        // shared state of the scene, from which it has to continue.
        void HandOver()
        {
            var controller = GetInScene<IGameController>();
            controller.Deactivate();
            controller.Activate(GetInScene<SharedState>());
        }
    }

    [Fact]
    public void A_player_who_isnt_the_master_knows_the_number_of_the_round_too()
    {
        StartAtHome();
        StartRound();
        // Without an active controller, this game doesn't lead the rounds. The event is then what
        // tells it the number, which must jump from 0 to 2.
        GetInScene<IGameController>().Deactivate();
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(GetInScene<Teams>().Self, 2));
        Step(2);
        Assert.Equal(2, GetInScene<Round>().Index);
    }

    [Fact]
    public void Developer_commands_start_and_end_battles()
    {
        StartAtHome();
        // Neither command fits at home. Each must leave its message in Errors, in this order,
        // instead of doing anything.
        Run("win");
        Run("quit");
        Assert.Equal(["#console# it works only with bot", "#console# it works only in fight"], Errors);
        Errors.Clear();
        Run($"run_certain_bot_fight {Bots[1]}");
        // The event asks for the first bot, but the command before it has chosen the second one,
        // and the command must win.
        Streams.Raise(UiEvent.StartDuelFightWithBotId, Bots[0]);
        StartRound(start: false);
        Assert.Equal(Bots[1], Battle.RoomInfo.Players[1].BotId);
        Run("pve");
        Assert.Equal(["#console# it works only on base"], Errors);
        Errors.Clear();
        // The second order comes when the player is already leaving. It must not be reported as an
        // error, which the empty list at the end confirms.
        Run("quit");
        Run("quit");
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "the way home");
        WaitFor(ScreenType.Home);
        Run("pve");
        StartRound(start: false);
        Run("lose");
        // Only one result is expected, because the battle that was quit gives none here. It
        // appears just in the number of fights below.
        WaitForHome(1);

        // The battle that the player left is counted too, as a defeat.
        Assert.Equal((2, 3), (User.FightsCount.Value, Log.Count(static line => line.StartsWith("#app# OnSceneLoaded Base"))));
        Assert.Empty(Errors);

        void Run(string command)
        {
            var done = DebugLogConsole.ExecuteCommand(command);
            Until(() => done.IsCompleted, command);
        }
    }

    /// <summary>
    /// A second battle starts while the first one is still running. Events of the first battle must not reach the
    /// second one.
    /// </summary>
    [Fact]
    public void A_battle_can_begin_in_the_middle_of_another()
    {
        StartAtHome();
        // The second battle begins 0, 1 or 2 frames after the first one, so the first is
        // interrupted at different stages of its start.
        for (var frames = 0; frames < 3; frames++)
        {
            Streams.Raise(UiEvent.StartDuelFightWithBotId, Bots[0]);
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
            Step(frames);
            var first = Battle;
            Streams.Raise(UiEvent.StartDuelFightWithBotId, Bots[1]);
            // The first battle may be in its preparation too, so the phase alone isn't enough. The
            // object must also be a different one.
            Until(() => Battle != first && Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the other battle");
            Assert.Equal(Bots[1], Battle.RoomInfo.Players[1].BotId);
            Streams.Raise(DebugEvent.WinFight);
            // Each pass adds a single result. One from the interrupted battle would make the count
            // too high.
            WaitForHome(frames + 1);
        }

        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_who_is_in_a_battle_isnt_moved_to_another_one()
    {
        StartAtHome();
        StartRound();
        var battle = Battle;
        // A match that was found too late arrives while the player is already fighting. It names
        // another bot, so following it would replace the current battle.
        Streams.Raise(SyncEvent.MatchingDuelSuccess, new Amf { ["roomId"] = "late", ["players"] = new Amf { ["0"] = new Amf { ["botId"] = Bots[1] } } });
        StepSeconds(1f);
        Assert.Same(battle, Battle);
        Assert.False(ScreenType.LoadingSplashScreen.IsOpened());
    }

    [Fact]
    public void A_preparation_in_which_nothing_happens_allocates_nothing()
    {
        // The other bot would place cards during the preparation, so it is turned off before the
        // game starts.
        Tweaks.Instance.AutoPlay = false;
        StartAtHome();
        StartRound();

        // The cards are dealt and all animations need time to end. The check below makes sure that
        // the preparation isn't over by then.
        StepSeconds(8f);
        Assert.Equal(BattlePhase.RoundPreparation, Battle.BattlePhase.Value);
        // Runs one frame of the measured length beforehand, so that anything needed only for the
        // first such frame isn't counted.
        Loop.Step(0.016);

        // Some frames allocate memory for things that happen only now and then. These allocations don't count.
        Assert.Equal(0, Allocations.OfSteady(() =>
        {
            for (var frame = 0; frame < 8; frame++)
            {
                Loop.Step(0.016);
            }
        }));
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    /// <summary>
    /// Waits until the cards of a round are dealt. If it is the first round, starts the duel before that, unless
    /// <paramref name="start"/> is false.
    /// </summary>
    private void StartRound(int index = 0, bool start = true)
    {
        // Later rounds follow by themselves, so only the first one needs the event. Raising it
        // again would start another battle.
        if (index == 0 && start)
        {
            Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        }

        // The phase comes first, because the next condition reads objects of the battle that don't
        // exist at home.
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");

        Until(() => Battle.BattlePhase.Value == BattlePhase.RoundPreparation && GetInScene<Round>().Index == index, $"round {index}");
        Step(2);
    }

    /// <summary>Holds back all messages of the room until the test completes the returned task.</summary>
    private static TaskCompletionSource CutLine()
    {
        var room = NetworkUtils.Client;
        var (loader, line) = (room.SceneLoader, new TaskCompletionSource());
        // The room loads a scene whose task stays open, and its messages wait until that load is
        // done. The previous loader is put back at once, so only this one load is held up.
        room.SceneLoader = _ => line.Task;
        room.LoadSceneForAll("held back");
        room.SceneLoader = loader;
        return line;
    }

    /// <summary>
    /// The number counts all results since the test began and must match exactly. The result is
    /// awaited before home, because the player is also at the base before a battle, and checking
    /// only that could succeed too early.
    /// </summary>
    private void WaitForHome(int results)
    {
        Until(() => _results.Count == results, "the result");
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "the way home");
        WaitFor(ScreenType.Home);
    }
}
