/*
 * Lets bots play whole co-op battles in a server room and checks rounds, turns, results and the
 * way home. The constructor switches on automatic play and subscribes to the battle's events,
 * which fill _results, _turns and _sent while a test waits. The tests start a fight with an event,
 * wait for its phases, and compare these records with the content's limits and the player's data.
 * CheckTurns reads the recorded turns of the last battle.
 */
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Net.Commands;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Plays co-op battles in a room of the server. The player and the three others are all played by bots.
/// </summary>
public sealed class CoopTests : GameFixture
{
    private readonly List<(FightResultType Result, int Rounds)> _results = [];

    /// <summary>
    /// Ids of players in the order in which their turns began; -1 marks the end of a round's preparation.
    /// </summary>
    private readonly List<int> _turns = [];
    private readonly List<IDisposable> _subscriptions = [];
    /// <summary>
    /// The last command that carried a fight result. Other commands leave it unchanged.
    /// </summary>
    private Amf? _sent;

    public CoopTests()
    {
        Tweaks.Instance.AutoPlay = true;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<PlayerBattleFinishData>(
                NetPlayerEvent.BattleFinish, data => _results.Add((data.BattleResult, data.RoundHistory.Count))),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data => Note(data.PlayerId, data.IsPicked)),
            Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, data => Note(data.PlayerId, data.IsPicked)),
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () => _turns.Add(-1)),
            Streams.Subscribe<CommandBase>(
                SyncEvent.SendEsrvCommand, command => _sent = command.IsFightResult ? command.ToAmf() : _sent));

        // Both events also report players whose turn isn't running, such as when a turn ends. Only
        // the start of a turn belongs in the list.
        void Note(int playerId, bool isPicked)
        {
            if (isPicked)
            {
                _turns.Add(playerId);
            }
        }
    }

    public override void Dispose()
    {
        _subscriptions.ForEach(static subscription => subscription.Dispose());
        base.Dispose();
    }

    [Fact]
    public void A_coop_battle_leads_from_the_search_through_its_rounds_and_home_again()
    {
        StartAtHome();
        for (var fight = 1; fight <= 2; fight++)
        {
            var rating = User.Rating.Value;
            // Cleared for each fight because CheckTurns expects the rounds of a single battle.
            // _results keeps growing instead, so its count tells when this fight is over.
            _turns.Clear();
            Streams.Raise(UiEvent.FightButtonClick, FightMode.Coop);
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
            Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the first round");
            // The room is online and has one client, so the other three seats must belong to bots,
            // as the next check shows.
            Assert.Equal((false, 1), (NetworkUtils.Client.OfflineMode, NetworkUtils.Client.Players.Count));
            var seats = GetInScene<BattleManager>().Players;
            Assert.Equal([false, true, true, true], seats.Select(static player => player.IsBot));
            var squads = 0;
            // Keeps the highest number of different owners seen in the squad when a preparation
            // ends. It must reach 2, which means that both partners have placed units. The
            // subscription ends with each pass of the loop.
            using var fights = Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () =>
                squads = int.Max(squads, GetInScene<BattleManager>().Squad.Select(static unit => unit.OwnerId).Distinct().Count()));
            Until(() => _results.Count == fight, "the result");
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "the way home");
            WaitFor(ScreenType.Home);

            Assert.Equal(2, squads);
            Assert.InRange(_results[^1].Rounds, User.Storage.GameSettings.WinRoundsCount, User.Storage.GameSettings.MaxRoundsCount);
            CheckTurns();
            Assert.Equal(("coop", _results[^1].Rounds), (_sent!.GetString("type"), _sent.GetInt("roundsCount")));
            Assert.InRange(_sent.GetDouble("battleTotalDuration"), 10, 1200);
            // The battle counts as a fight, but a co-op battle must leave the rating as it was.
            Assert.Equal((fight, rating), (User.FightsCount.Value, User.Rating.Value));
        }

        Assert.Empty(Errors);
    }

    /// <summary>
    /// A player who is away too often loses the battle. At home they see a single error message, even if the server's
    /// answer is late.
    /// </summary>
    [Theory]
    [InlineData(false, BattleErrorType.CollapseLimit)]
    [InlineData(true, BattleErrorType.Unknown)]
    public void A_player_who_leaves_the_games_window_too_often_loses_the_battle(bool isAnswerLate, BattleErrorType why)
    {
        var (told, errors) = (new List<string>(), new List<BattleErrorType>());
        _subscriptions.Add(Streams.Subscribe<string>(UiEvent.ShowNotification, told.Add));
        _subscriptions.Add(Streams.Subscribe<BattleErrorType>(UiEvent.EnqueueBattleError, errors.Add));
        StartAtHome();
        Streams.Raise(UiEvent.FightButtonClick, FightMode.Coop);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the first round");
        if (isAnswerLate)
        {
            // Simulates the missing answer by reporting a transport error for the fight's result.
            // The reason for the defeat is then reported as Unknown instead of CollapseLimit.
            _subscriptions.Add(Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, static command =>
            {
                if (command.IsFightResult)
                {
                    command.OnTransportError("late");
                }
            }));
        }

        var limit = User.Storage.GameSettings.BattleCollapseLimit;
        for (var left = limit - 1; left >= 0; left--)
        {
            Stage.IsMinimized = true;
            StepSeconds(0.5f);
            Stage.IsMinimized = false;
            StepSeconds(0.5f);
            // Each return but the last brings one more warning. With a limit of 3, the counts are
            // 1, 2 and 2, because the third time ends the battle instead.
            Assert.Equal(left == 0 ? limit - 1 : limit - left, told.Count);
        }

        WaitFor(ScreenType.PopupAlert);
        Assert.Equal((AppPhase.Base, 1, 1), (Project.AppContext.AppPhase.Value, User.FightsCount.Value, User.DefeatStreak.Value));
        // The list must hold exactly one error, so a late answer may not add a second one.
        Assert.Equal([why], errors);
        Assert.Empty(Errors);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    /// <summary>
    /// Checks the order of turns. In each round, all four players have one turn, and the two who came last in the
    /// previous round come first.
    /// </summary>
    private void CheckTurns()
    {
        // Turns the flat list into rounds: "4 7 2 9 -1 2 9 7 4 -1" becomes two rounds of four ids.
        // Ids must not contain "-1" themselves, or they would be split too.
        var rounds = string.Join(' ', _turns).Split("-1", StringSplitOptions.RemoveEmptyEntries)
            .Select(static round => round.Split(' ', StringSplitOptions.RemoveEmptyEntries)).ToList();
        Assert.Equal(_results[^1].Rounds, rounds.Count);
        foreach (var (index, round) in rounds.Index())
        {
            Assert.Equal(4, round.Distinct().Count());
            // Together with the check above, four entries and four different ids mean that each
            // player had exactly one turn.
            Assert.Equal(4, round.Length);
            if (index > 0)
            {
                // Both pairs are sorted, so their order doesn't matter: after 4 7 2 9, the next
                // round may begin with 2 9 or 9 2.
                Assert.Equal(rounds[index - 1][2..].Order(), round[..2].Order());
            }
        }
    }
}
