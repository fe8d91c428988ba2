using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>Tests how placed units are passed on to the fight of each round, and how long their reveal takes.</summary>
public sealed class RoundFightTests : IDisposable
{
    private readonly MatchFixture _match = new();

    public void Dispose() => _match.Dispose();

    /// <summary>
    /// Before a fight, the opponent's stationary units are revealed first, and the new ones afterwards.
    /// </summary>
    [Fact]
    public void Units_are_new_in_their_first_fight_and_stationary_from_the_next_one_on()
    {
        List<string> fights = [];
        _match.StartFights();
        _match.EnterBattle();
        _match.Step(3);
        using var subscription = Streams.Subscribe<List<BattleUnit>>(SyncEvent.BattleUnitsReady, units => fights.Add(string.Join(
            ' ', units.Select(static unit => $"{unit.UniqId}{(unit.IsStationary ? " stationary" : " new")}"))));
        Fight(0, _match.Teams.Self, _match.Opponent);
        Fight(1);
        Assert.Equal(["400 new 600 new", "400 stationary 600 stationary"], fights);
    }

    /// <summary>
    /// If a game stands still while the battle begins, all messages up to the first fight arrive at once. Only after
    /// that, the game knows all players.
    /// </summary>
    [Fact]
    public void Mobs_are_shown_when_all_players_are_known_unless_a_fight_has_already_started()
    {
        var fights = _match.StartFights();
        _match.EnterBattle();
        _match.Step(3);
        var special = _match.Storage.SpecialCells.Values.First(static cell => cell.Conf.Card != null);
        _match.Mobs.Place([new MobData { SpecialCellId = special.Id, Coords = new Coords(4, 0) }]);
        Streams.Raise(UiEvent.TeamsReady);
        Assert.Single(fights.Fight!.Units);

        Place(0, _match.Teams.Self, _match.Opponent);
        Streams.Raise(UiEvent.TeamsReady);
        Assert.Equal(3, fights.Fight.Units.Count);
    }

    [Theory]
    [InlineData(30)]
    [InlineData(60)]
    [InlineData(144)]
    public void The_reveal_takes_the_same_time_on_every_display(int framesPerSecond)
    {
        _match.EnterBattle();
        _match.Reveal.Calc([]);
        var length = _match.Reveal.GetTotalDuration();
        _ = _match.Reveal.Play();
        _match.Step((int)((length - 0.2f) * framesPerSecond), 1.0 / framesPerSecond);
        Assert.True(_match.Reveal.IsPlaying);
        _match.Step((int)(0.4f * framesPerSecond), 1.0 / framesPerSecond);
        Assert.False(_match.Reveal.IsPlaying);
    }

    /// <summary>Dragging the window stops the game on some systems, but not the fight.</summary>
    [Fact]
    public void After_an_interruption_only_the_end_of_the_missed_part_of_a_fight_is_shown()
    {
        var display = new CountingDisplay();
        var fights = _match.StartFights(display);
        _match.EnterBattle();
        _match.Step(3);
        Place(0, _match.Teams.Self, _match.Opponent);
        for (var frame = 0; display.Shown < 100; frame++)
        {
            Assert.True(frame < 1200, "The fight didn't begin");
            _match.Step();
            fights.Tick();
        }

        Assert.Equal(0, display.Skipped);
        display.Shown = 0;
        _match.Step(1, seconds: 5);
        fights.Tick();
        Assert.InRange(display.Skipped, 260, 280);
        Assert.Equal(30, display.Shown);
    }

    /// <summary>The display needs the new hit points, because it shows how badly the castle is damaged.</summary>
    [Fact]
    public void A_hit_castle_has_its_new_hit_points_before_the_hit_is_shown()
    {
        (int Shown, int[] Known)? first = null;
        var display = new CountingDisplay
        {
            CastleHit = hp => first ??= (hp, [_match.Figures.CastleHp.Value, _match.Figures.OpponentCastleHp.Value]),
        };
        var fights = _match.StartFights(display);
        _match.EnterBattle();
        _match.Step(3);
        Place(0, _match.Teams.Self, _match.Opponent);
        for (var frame = 0; first == null; frame++)
        {
            Assert.True(frame < 3000, "No castle was hit");
            _match.Step();
            fights.Tick();
        }

        Assert.Contains(first.Value.Shown, first.Value.Known);
    }

    /// <param name="round">Index of the round; 0 is the first one.</param>
    /// <param name="placing">Players who place a unit. All others fight with the units that they already have.</param>
    private void Fight(int round, params Player[] placing)
    {
        Place(round, placing);
        _match.Teams.Self.Send(PlayerEndRoundData.Create(FightResultType.Nobody, 1, [WinnerType.Nobody], []));
        _match.Step(2);
    }

    private void Place(int round, params Player[] placing)
    {
        var self = _match.Teams.Self;
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(self, round));
        _match.Step(2);
        foreach (var player in placing)
        {
            Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(player.PlayerId, 0, [new SquadUnitInfo
            {
                UniqId = player.GetNextCardUniqId(), CardUnitId = player.Deck[0].CardId, OwnerId = player.PlayerId, Coords = new Coords(0, 0),
            }]));
        }

        _match.Step(2);
        Streams.Raise(NetGlobalEvent.RoundPreparationFinished);
        _match.Step(2);
    }

    /// <summary>Counts the frames of fights that are shown and those that are skipped.</summary>
    private sealed class CountingDisplay : IFightDisplay
    {
        public bool IsUnseen { get; set; }

        public int Shown { get; set; }

        public int Skipped { get; private set; }

        /// <summary>Called with a castle's remaining hit points when it is hit.</summary>
        public Action<int>? CastleHit { get; init; }

        public void Place(float share)
        {
        }

        public void UnitDamaged(in BattleUnitDamageInfo info)
        {
            if (info.Receiver == null)
            {
                CastleHit?.Invoke(info.HpAfter);
            }
        }

        public void FrameRun(int frame)
        {
            if (IsUnseen)
            {
                Skipped++;
            }
            else
            {
                Shown++;
            }
        }
    }
}
