using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Tests which messages of a room's master this game believes. The master is another player's game, which may have been
/// changed to help that player.
/// </summary>
public sealed class MasterWatchTests : IDisposable
{
    private readonly MatchFixture _match = new();
    private readonly BattleController _fights;

    private Player Self => _match.Teams.Self;

    public MasterWatchTests()
    {
        _fights = _match.StartFights();
        _match.Start(new MasterWatch(
            _match.Context, _match.Battle, _match.Teams, _match.State, _match.Memory, _match.Figures, _fights, _match.Gate, _match.Mobs, _match.Storage));
        _match.EnterBattle();

        // There may be no mobs in the lower leagues.
        _match.Battle.Players.ForEach(player => player.RatingMax = _match.Storage.SortedLeagues[^1].Rating);
        _match.Step(3);

        // From here on, another player's game is the master.
        _match.Room.Disconnect();
        _match.Step();
    }

    public void Dispose() => _match.Dispose();

    /// <summary>
    /// Another player's game is still loading the battle, so this game doesn't know yet who takes part.
    /// </summary>
    [Fact]
    public void No_battle_or_round_starts_or_ends_before_all_players_are_there()
    {
        var self = Self;
        _match.Teams.Reset();
        _match.Context.OnSceneGone();
        Assert.False(Say((byte)NetPlayerEvent.BattleStarted, PlayerStartBattleData.Create(self, new OpponentInfo("", 0, 0), [])));
        Assert.False(Say((byte)NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(self, 0)));
        Assert.False(Say((byte)NetPlayerEvent.BattleFinish,
            PlayerBattleFinishData.Create([], WinnerType.Blue, FightResultType.Victory, new OpponentInfo("", 0, 0))));
    }

    [Fact]
    public void A_battle_must_be_started_before_its_first_round_and_cant_be_started_afterwards()
    {
        Assert.False(Deal(Self, 0));
        Assert.True(Begin());

        // The league allows two mobs on each half of the field. One half may have more mobs than the other.
        Assert.False(Begin(new Coords(0, 0), new Coords(1, 0), new Coords(2, 0)));
        Assert.True(Begin(new Coords(0, 0), new Coords(1, 0), new Coords(7, 0)));
        Assert.True(Deal(Self, 0));
        Assert.False(Begin());
    }

    /// <summary>The player's time begins when they get their cards, however late the master deals them.</summary>
    [Fact]
    public void A_player_who_gets_cards_late_still_has_the_full_time()
    {
        Begin();
        Assert.True(Deal(_match.Opponent, 0));
        Wait(_match.Context.Rules.GetPrepareDuration(0) + 1f);
        Assert.False(EndPreparation());
        Assert.True(Deal(Self, 0));
        Assert.False(EndPreparation());
        Wait(_match.Context.Rules.GetPrepareDuration(0));
        Assert.True(EndPreparation());
    }

    /// <summary>
    /// The player may have dragged the window for a while, or the connection may have been broken. The game then
    /// receives all messages of the preparation at once. It must believe them, because all players must see the same
    /// fight.
    /// </summary>
    [Fact]
    public void A_game_that_receives_a_preparation_only_when_it_is_over_believes_it()
    {
        Begin();
        Assert.True(Deal(Self, 0));
        Assert.True(EndPreparation(_match.Time.Timestamp + (int)(1000f * _match.Context.Rules.GetPrepareDuration(0))));
    }

    [Fact]
    public void A_master_cant_deal_cards_that_have_the_same_id()
    {
        Begin();
        Assert.False(Deal(Self, 0, static card => card.UniqId = 400));
        Assert.True(Deal(Self, 0));
    }

    /// <summary>
    /// A cheater could otherwise always have their best card, and the other player always the weakest one.
    /// </summary>
    [Fact]
    public void A_master_cant_deal_the_same_card_again_and_again()
    {
        Begin();
        var card = Self.Deck[0];
        Assert.False(Deal(Self, 0, DealBest));
        Assert.True(Deal(Self, 0));
        var limit = _match.Storage.GameSettings.SameUnitsLimit;
        var count = Self.ShopData.Cards.Count(own => own.CardId == card.CardId);
        for (var round = 1; round < _match.Storage.GameSettings.MaxRoundsCount; round++)
        {
            Wait(_match.Context.Rules.GetPrepareDuration(round - 1));
            Assert.True(EndPreparation());
            Assert.True(Say((byte)NetPlayerEvent.RoundFinished, PlayerEndRoundData.Create(
                FightResultType.Nobody, 100_000, [.. Enumerable.Repeat(WinnerType.Nobody, round)], [])));
            (_match.Figures.Lifes.Value, _match.Figures.OpponentLifes.Value) = (1, 1);
            Self.RoundFinished();
            var isBelieved = Deal(Self, round, DealBest);
            count += Self.ShopData.Cards.Count;
            Assert.Equal(count <= limit, isBelieved);
            if (!isBelieved)
            {
                return;
            }
        }

        Assert.Fail("The limit was never reached");

        void DealBest(ShopCard dealt) => (dealt.CardId, dealt.LevelIndex) = (card.CardId, card.LevelIndex);
    }

    [Theory]
    [InlineData(0, 2, false)]
    [InlineData(2, 0, false)]
    [InlineData(1, 1, true)]
    public void A_battle_in_which_a_side_has_no_lives_left_has_no_further_round(int lives, int livesOfOther, bool goesOn)
    {
        Begin();
        Deal(Self, 0);
        Wait(_match.Context.Rules.GetPrepareDuration(0));
        Assert.True(EndPreparation());
        Assert.True(Say((byte)NetPlayerEvent.RoundFinished, PlayerEndRoundData.Create(FightResultType.Nobody, 100_000, [WinnerType.Nobody], [])));
        (_match.Figures.Lifes.Value, _match.Figures.OpponentLifes.Value) = (lives, livesOfOther);
        Assert.Equal(goesOn, Deal(Self, 1));
    }

    [Fact]
    public void A_master_cant_heal_add_or_remove_mobs()
    {
        Begin(new Coords(0, 0), new Coords(7, 0));
        Deal(Self, 0);
        Wait(_match.Context.Rules.GetPrepareDuration(0));
        Assert.True(EndPreparation());
        Assert.False(End(static mobs => mobs[0].Hp++));
        Assert.False(End(static mobs => mobs.Add(new PlayerEndRoundData.MobState { Id = 99, Hp = 1 })));
        Assert.False(End(static mobs => mobs.RemoveAt(1)));
        Assert.True(End(static _ => { }));

        bool End(Action<List<PlayerEndRoundData.MobState>> change)
        {
            var data = PlayerEndRoundData.Create(FightResultType.Nobody, 100_000, [WinnerType.Nobody], _fights.Fight!.Units);
            change(data.Mobs);
            return Say((byte)NetPlayerEvent.RoundFinished, data);
        }
    }

    [Fact]
    public void A_master_cant_end_a_players_turn_early_in_a_coop_battle()
    {
        Begin();
        Deal(Self, 0);
        Assert.False(Pick(Self, false));

        _match.RoomInfo.FightMode = FightMode.Coop;
        _match.Context.RenewRules();
        Assert.False(Pick(Self, false));
        Assert.True(Pick(Self, true));
        Assert.False(Pick(Self, false));
        Assert.False(EndPreparation());

        // A new master, which didn't deal this player's cards, may end the player's turn early.
        Assert.True(Pick(Self, false, "successor"));
        Assert.True(Pick(Self, true));
        Wait(_match.Context.Rules.GetPrepareDuration(0) / 2f);
        Assert.False(Pick(Self, false));
        Wait(_match.Context.Rules.GetPrepareDuration(0) / 2f);
        Assert.True(Pick(Self, false));
        Assert.True(EndPreparation());
    }

    /// <summary>The master of a duel can give up, but a co-op battle continues without a master who leaves.</summary>
    [Theory]
    [InlineData(FightMode.Duel, true)]
    [InlineData(FightMode.Coop, false)]
    public void A_master_can_declare_this_player_the_winner_at_any_time_only_in_a_duel(FightMode mode, bool isBelieved)
    {
        _match.RoomInfo.FightMode = mode;
        Begin();
        Assert.Equal(isBelieved, DeclareVictory());
    }

    [Fact]
    public void No_round_starts_after_the_end_of_a_battle()
    {
        Begin();
        Assert.True(DeclareVictory());
        var heard = 0;
        using var rounds = Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, _ => heard++);
        using var ends = Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () => heard++);
        Deal(Self, 0);
        EndPreparation();
        Assert.Equal(0, heard);
    }

    private bool Begin(params Coords[] mobs) => Say((byte)NetPlayerEvent.BattleStarted, PlayerStartBattleData.Create(
        Self, new OpponentInfo("", 0, 0), mobs.Select(cell => new MobData { Coords = cell, SpecialCellId = _match.Storage.SpecialCells.Keys.First() })));

    private bool DeclareVictory() => Say((byte)NetPlayerEvent.BattleFinish, PlayerBattleFinishData.Create(
        [], WinnerType.Blue, FightResultType.Victory, new OpponentInfo("", 0, 0)));

    private bool Deal(Player player, int round, Action<ShopCard>? change = null)
    {
        player.Summons.Value = _match.Context.Rules.GetPlayerStartRoundSummons(round, player.Seat with { Summons = 0 })
            + (round == 0 ? 0 : _match.Context.Rules.GetFinishRoundSummons(FightResultType.Nobody, round - 1, isOpponent: false));
        player.FillBattleShop(null);
        player.ShopData.Cards.ForEach(card => change?.Invoke(card));
        return Say((byte)NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(player, round));
    }

    private bool Pick(Player player, bool isPicked, string sender = "master")
    {
        player.IsPicked = isPicked;
        return Say((byte)NetGlobalEvent.PlayerPicked, PlayerPickedData.Create(player), sender: sender);
    }

    private bool EndPreparation(int? saidAt = null) => Say((byte)NetGlobalEvent.RoundPreparationFinished, null, saidAt);

    private void Wait(float seconds) => _match.Step(seconds: seconds);

    /// <summary>
    /// Lets this game receive a message from the master. Returns false if the game logs that it doesn't believe the
    /// message.
    /// </summary>
    private bool Say(byte code, object? content, int? saidAt = null, string sender = "master")
    {
        _match.Log.Lines.Clear();
        _match.Manager.OnEvent(new RoomMessage(code, content, sender, IsFromMaster: true, SaidAt: saidAt ?? _match.Time.Timestamp));
        _match.DeliverAll();
        return !_match.Log.Lines.Exists(static line => line.Contains("isn't believed", StringComparison.Ordinal));
    }
}
