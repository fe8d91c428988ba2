/*
 * Feeds damage events and round results to a StatisticManager and checks the entries it makes of
 * them. The constructor enters a battle, logs its start and announces a round, since damage is
 * recorded under the round that was announced last. Tests then raise hits with Hit or report
 * results with LogRoundFinished, and read everything back with ToFightStatistics.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Results;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>Tests which statistics about hits and rounds the game sends to the server.</summary>
public sealed class StatisticTests : IDisposable
{
    /// <summary>
    /// Not 0, so an entry that ignores the announced round fails the test.
    /// </summary>
    private const int Round = 2;

    private readonly MatchFixture _match = new();
    private readonly PlayerManager _figures;
    private readonly StatisticManager _statistics;
    private readonly BattleUnit _own;
    private readonly BattleUnit _foe;

    public StatisticTests()
    {
        _match.EnterBattle();
        _figures = _match.Figures;
        _statistics = new StatisticManager(_match.Context, new Client.Foundation.AppContext(), _match.User, _figures, _match.Loop);
        _statistics.LogBattleStart(_match.Opponent);
        // This fight is never stepped. It only supplies two real units, one for each side, that
        // the damage events can refer to.
        var fight = new FightSim(new FightInput
        {
            Content = MatchFixture.Fights, Field = new FieldGeometry(8, 5),
            Blue = [new PlacedUnit(1, 1, new Coords(0, 3)) { OwnerId = MatchFixture.UserId }],
            Red = [new PlacedUnit(2, 2, new Coords(0, 0)) { OwnerId = _match.Opponent.PlayerId }],
        });
        (_own, _foe) = (fight.Units.First(static unit => unit.Team == Team.Blue), fight.Units.First(static unit => unit.Team == Team.Red));
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_match.Teams.Self, Round));
        _match.Step(2);
    }

    public void Dispose()
    {
        // The manager was built on the match's context and loop, so it goes before the match.
        _statistics.Dispose();
        _match.Dispose();
    }

    [Fact]
    public void Damage_is_added_up_for_each_card_but_each_kill_has_its_own_entry()
    {
        Hit(_own, _foe, 40, left: 100);
        Hit(_own, _foe, 25, left: 75);
        Hit(_own, _foe, 30, left: 0);
        Hit(_own, _foe, 5, left: 50);
        Hit(_own, null, 10, left: 500);
        Hit(_own, null, 15, left: 485);
        Hit(_foe, _own, 7, left: 90);
        var damages = _statistics.ToFightStatistics().DamagesInfo;

        // The first entry is 40 + 25 + 5 dealt plus 7 taken. The hit of 30 left nothing of its
        // receiver, so it is a kill with its own entry, and the two hits on the castle add up to
        // 25.
        Assert.Equal(
            [(77, false, false), (30, true, false), (25, false, true)],
            damages.Select(static entry => (entry.Damage, entry.IsKilled, entry.IsCastleDamage)));
        // Hit passes the attacker's column, and the player's unit stands in column 3.
        Assert.Equal(3, damages.First(static entry => entry.IsCastleDamage).Column);
        // Even the damage that the opponent's unit dealt is listed under the player's own card.
        Assert.All(damages, entry => Assert.Equal((Round, _own.Card.Id), (entry.RoundIndex, entry.UnitId)));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Quests_can_tell_dealt_damage_from_taken_damage_whichever_comes_first(bool isHitFirst)
    {
        // In both cases, the own unit deals 40 and takes 7. Only the order differs.
        Hit(isHitFirst ? _foe : _own, isHitFirst ? _own : _foe, isHitFirst ? 7 : 40, left: 100);
        Hit(isHitFirst ? _own : _foe, isHitFirst ? _foe : _own, isHitFirst ? 40 : 7, left: 100);
        var damage = Assert.Single(_statistics.ToFightStatistics().DamagesInfo).ToAmf();

        // The total contains the damage taken, so the damage dealt is 47 - 7 = 40.
        Assert.Equal((47, 7), (damage.GetInt("damage"), damage.GetInt("taken")));
    }

    [Fact]
    public void A_lost_or_drawn_round_counts_for_the_opponent()
    {
        // The position of each result serves as its round index: round 0 is won, 1 is lost and 2
        // is drawn.
        foreach (var (round, result) in ((FightResultType[])[FightResultType.Victory, FightResultType.Defeat, FightResultType.Nobody]).Index())
        {
            _statistics.LogRoundFinished(_match.Teams.Self, round, new PlayerEndRoundData { RoundResult = result }, 7);
        }

        var statistics = _statistics.ToFightStatistics();
        Assert.Equal([MatchFixture.UserId, 7, 7], statistics.Rounds.Select(static round => round.RoundWinner));
        Assert.Equal(1, statistics.WinRoundsCount);
    }

    /// <summary>
    /// The health before the hit is calculated from what is left, so a hit of 30 with 0 left goes
    /// from 30 to 0. Without a receiver, the hit counts as damage to the castle.
    /// </summary>
    private static void Hit(BattleUnit attacker, BattleUnit? receiver, int damage, int left) => Streams.Raise(
        SyncEvent.BattleUnitDamage,
        new BattleUnitDamageInfo(attacker, receiver, damage, damage, left + damage, left, 1, attacker.LogicCoords.Col));
}
