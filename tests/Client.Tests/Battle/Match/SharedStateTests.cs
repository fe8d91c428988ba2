using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class SharedStateTests : IDisposable
{
    private readonly MatchFixture _match = new();
    private readonly SharedStateController _controller;
    private readonly StatisticManager _stats;

    public SharedStateTests()
    {
        var loop = FrameLoop.Current;
        _stats = new StatisticManager(
            _match.Context, new AppContext(), _match.User, _match.Figures, loop);
        _controller = new SharedStateController(
            _match.State, _match.Context, _match.Teams, _match.Storage, _stats, _match.Battle, _match.Time, loop);
        _controller.Initialize();
        _match.EnterBattle();
        _match.Step(3);
    }

    public void Dispose()
    {
        _controller.Dispose();
        _stats.Dispose();
        _match.Dispose();
    }

    [Fact]
    public void A_unit_that_leaves_the_field_is_a_card_again()
    {
        var bot = _match.Opponent;
        bot.Summons.Value = 2;
        bot.FillBattleShop(null);
        ShopCard[] dealt = [.. bot.ShopData.Cards];
        Start(bot);
        Place(dealt);
        Assert.Empty(State.ShopCards);
        Place(dealt[1]);
        Assert.Equal(dealt[..1], State.ShopCards);
        Assert.Equal(dealt.Max(static card => card.UniqId % Player.MaxUniqIndex) + 1, State.NextUniqId);

        void Place(params ShopCard[] cards)
        {
            Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(bot.PlayerId, 0, cards.Select(
                static card => new SquadUnitInfo
                {
                    UniqId = card.UniqId, CardUnitId = card.CardId, LevelIndex = card.LevelIndex, Coords = new(card.UniqId % 4, 0),
                })));
            _match.Step();
        }
    }

    /// <summary>
    /// A fast master deals the first cards before this game raises <c>TeamsReady</c>. The player must still get these
    /// cards.
    /// </summary>
    [Fact]
    public void The_first_hand_is_known_however_early_it_comes()
    {
        _match.State.Clear();
        var self = _match.Teams.Self;
        self.Summons.Value = 2;
        self.FillBattleShop(null);
        ShopCard[] dealt = [.. self.ShopData.Cards];
        Start(self);
        Streams.Raise(UiEvent.TeamsReady);
        _match.Step();
        Assert.Equal(dealt, _match.State.GetState(self)!.ShopCards);
        Assert.Equal(2, _match.State.States.Count);
    }

    /// <summary>
    /// When the player comes back, the master reports the state of the battle. It could lie about times, squads and
    /// hands, so this game relies on what it has received itself.
    /// </summary>
    [Fact]
    public void A_player_who_comes_back_takes_over_turns_from_the_master_but_no_times_squads_or_hands()
    {
        var self = _match.Teams.Self;
        self.Summons.Value = 2;
        self.FillBattleShop(null);
        Start(self);
        ShopCard[] hand = [.. _match.State.GetState(self)!.ShopCards];
        var leaves = _match.State.GetState(self)!.CollapseCount;
        var times = GetTimes(_match.State);
        _match.State.Fill(new SharedState
        {
            PrepareTimer = 71, PrepareDuration = 72, StartRoundTime = 73, FinishRoundPrepareTime = 74, StartFightTime = 75, FinishFightTime = 76,
            StartRoundFightTime = 77,
            States = { new SharedPlayerStateInfo { PlayerId = self.PlayerId, IsPicked = true, ShopCards = [], SquadInfo = [default] } },
        });
        var state = _match.State.GetState(self)!;
        Assert.Equal(times, GetTimes(_match.State));
        Assert.True(state.IsPicked);
        Assert.Equal(hand, state.ShopCards);
        Assert.Empty(state.SquadInfo);

        // The master must not change the number of absences that the player has left. Otherwise, it could make the
        // player lose the battle at their next absence.
        Assert.Equal((true, leaves), (leaves > 0, state.CollapseCount));

        static object GetTimes(SharedState state) => (state.PrepareTimer, state.PrepareDuration, state.StartRoundTime, state.FinishRoundPrepareTime,
            state.StartFightTime, state.FinishFightTime, state.StartRoundFightTime);
    }

    /// <summary>
    /// A master could claim that this player is ready, and then leave. A bot would take the master's place, and the
    /// preparation would end as soon as the bot is ready, too early for this player.
    /// </summary>
    [Fact]
    public void A_master_can_not_make_this_player_ready()
    {
        var self = _match.Teams.Self;
        Start(self);
        var told = new SharedState
        {
            States =
            {
                new SharedPlayerStateInfo { PlayerId = self.PlayerId, IsReadyForFight = true },
                new SharedPlayerStateInfo { PlayerId = _match.Opponent.PlayerId, IsReadyForFight = true },
            },
        };
        _match.Memory.Take(new RoomMessage((byte)NetPlayerEvent.ResetSharedState, ResetSharedStateData.Create(told), "liar", IsFromMaster: true));
        Assert.Equal((false, true), (_match.State.GetState(self)!.IsReadyForFight, State.IsReadyForFight));
    }

    [Fact]
    public void Times_run_down_by_the_clock_and_a_turn_ends_with_the_preparation()
    {
        Start(_match.Teams.Self);
        var whole = _match.State.PrepareTimer;
        _match.Opponent.IsPicked = true;
        _match.Step(1, seconds: 5.0);
        Streams.Raise(NetGlobalEvent.PlayerPicked, PlayerPickedData.Create(_match.Opponent));
        _match.DeliverAll();
        _match.Step(1, seconds: 2.0);
        _controller.Tick();
        Assert.Equal(whole - 7f, _match.State.PrepareTimer, 0.1f);
        Assert.Equal(_match.State.PrepareTimer, State.PickTimer, 0.1f);
        _match.Step(1, seconds: 1000.0);
        _controller.Tick();
        Assert.Equal((0f, 0f), (_match.State.PrepareTimer, State.PickTimer));
    }

    /// <summary>
    /// If the player isn't ready any more, only the master receives a message about it, and it may leave right
    /// afterwards. This game may be the next master, so it must remember the change itself.
    /// </summary>
    [Fact]
    public void A_player_who_takes_back_being_ready_isnt_ready_for_the_next_master_either()
    {
        var self = _match.Teams.Self;
        Start(self);
        Say(NetGlobalEvent.FightReady);
        Assert.True(_match.State.GetState(self)!.IsReadyForFight);
        TakeBack();
        Assert.False(_match.State.GetState(self)!.IsReadyForFight);

        // On a slow line, the player changes their mind before the room reports that they were ready.
        TakeBack();
        Say(NetGlobalEvent.FightReady);
        Assert.False(_match.State.GetState(self)!.IsReadyForFight);
        Say(NetGlobalEvent.FightReady);
        Assert.True(_match.State.GetState(self)!.IsReadyForFight);

        // A hasty player changes their mind several times before the room answers.
        TakeBack();
        TakeBack();
        TakeBack();
        Say(NetGlobalEvent.FightReady);
        Say(NetGlobalEvent.FightReady);
        Assert.False(_match.State.GetState(self)!.IsReadyForFight);
        Say(NetGlobalEvent.FightReady);
        Assert.True(_match.State.GetState(self)!.IsReadyForFight);

        void Say(NetGlobalEvent e)
        {
            Streams.Raise(e, self.PlayerId);
            _match.Step(2);
        }

        void TakeBack()
        {
            Streams.RaiseLocal(NetMasterEvent.FightNotReady, self.PlayerId);
            _match.Step(2);
        }
    }

    /// <summary>
    /// The player leaves the window again and again while another player's game is still loading the battle. These
    /// absences must not count.
    /// </summary>
    [Fact]
    public void A_player_who_leaves_the_window_before_the_battle_begins_doesnt_lose_it()
    {
        _match.State.Clear();
        _match.Teams.Reset();
        _match.Teams.AddPlayer(PlayerReadyData.Create(_match.User, _match.User.Deck.Cards, Team.Blue, 0, _match.Room));
        var losses = 0;
        using var lost = Streams.Subscribe(UiEvent.BattleBackgroundTimeLimitReached, () => losses++);
        for (var i = 0; i <= _match.Storage.GameSettings.BattleCollapseLimit; i++)
        {
            Streams.Raise(UiEvent.BattleFocusChanged, false);
            _match.Step(2, seconds: 6.0);
            Streams.Raise(UiEvent.BattleFocusChanged, true);
            _match.Step(2);
        }

        Assert.Equal(0, losses);
    }

    private SharedPlayerStateInfo State => _match.State.GetState(_match.Opponent)!;

    private void Start(Player player)
    {
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, 0));
        _match.DeliverAll();
    }
}
