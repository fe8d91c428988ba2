using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Simulation.Units;

namespace Kesh.Client.User.Commands;

/// <summary>
/// What a battle counted about itself, as the server wants to know it. Durations are seconds of game time.
/// </summary>
public sealed record FightStatistics
{
    public FightMode FightMode { get; init; }

    public int FightNumber { get; init; }

    public FightResultType BattleResult { get; init; }

    public IReadOnlyList<RoundStatistics> Rounds { get; init; } = [];

    public int WinRoundsCount { get; init; }

    public float BattleTotalDuration { get; init; }

    public int StunnedBuffCount { get; init; }

    public int SlowedBuffCount { get; init; }

    public IReadOnlyList<SquadUnitStatistics> LastPlayerSquad { get; init; } = [];

    public IReadOnlyList<DamageStatistics> DamagesInfo { get; init; } = [];

    public IReadOnlyList<int> Heals { get; init; } = [];

    /// <summary>Ranks by the modifier's id.</summary>
    public IReadOnlyDictionary<int, int> Modifiers { get; init; } = new Dictionary<int, int>();

    public int MinFps { get; init; }

    public int AverageFps { get; init; }

    /// <summary>The player left the battle.</summary>
    public bool IsEscaper { get; init; }

    public bool IsAdAvailable { get; init; }

    public int OpponentId { get; init; }

    public int OpponentRating { get; init; }

    public int OpponentRatingMax { get; init; }

    public bool OpponentLeave { get; init; }

    public bool IsBotFight { get; init; }
}

/// <param name="RoundWinner">A player's id.</param>
/// <param name="FightDuration">From the first step to the last.</param>
/// <param name="PrepareDuration">The time to place units.</param>
/// <param name="EnemyLeftCastleHp">What was left of the opponent's castle.</param>
public readonly record struct RoundStatistics(
    int RoundWinner, float FightDuration, float PrepareDuration, int EnemyLeftCastleHp)
{
    internal Amf ToAmf() => new()
    {
        ["winner"] = RoundWinner,
        ["fightDuration"] = FightDuration,
        ["prepareDuration"] = PrepareDuration,
        ["enemyLeftCastleHp"] = EnemyLeftCastleHp,
    };
}

/// <summary>A unit on the field at the end. The opponent's stand as the player sees their own.</summary>
public readonly record struct SquadUnitStatistics(
    int UnitId, bool Self, int Col, int Row, int BuffCount, int OwnBuffCount, int SummonRoundIndex)
{
    internal Amf ToAmf() => new()
    {
        ["unitId"] = UnitId,
        ["self"] = Amf.Parse(Self),
        ["col"] = Col,
        ["row"] = Row,
        ["buffCount"] = BuffCount,
        ["ownBuffCount"] = OwnBuffCount,
        ["summonRoundIndex"] = SummonRoundIndex,
    };
}

/// <summary>Damage that one of the player's units dealt or took.</summary>
public readonly record struct DamageStatistics
{
    public int UnitId { get; init; }

    public int DamagedUnitId { get; init; }

    public bool IsKilled { get; init; }

    public bool OursIsAttacker { get; init; }

    public bool IsCastleDamage { get; init; }

    public int RoundIndex { get; init; }

    public int Column { get; init; }

    public bool IsMelee { get; init; }

    public int Damage { get; init; }

    internal Amf ToAmf()
    {
        var damage = new Amf
        {
            ["unitId"] = UnitId,
            ["damagedCastle"] = Amf.Parse(IsCastleDamage),
            ["roundIndex"] = RoundIndex,
            ["damage"] = Damage,
        };
        if (IsCastleDamage)
        {
            damage["col"] = Column;
            return damage;
        }

        damage["isMelee"] = Amf.Parse(IsMelee);
        if (IsKilled && OursIsAttacker)
        {
            damage["killedUnitId"] = DamagedUnitId;
        }
        else if (IsKilled)
        {
            damage["dead"] = Amf.Parse(true);
        }

        return damage;
    }
}

/// <summary>Who took part. A bot's seat names the bot that plays it.</summary>
public sealed record FightParticipant(
    int PlayerId, Team Team, int CoopOrder, int Rating, int RatingMax, bool IsBot, int ReplaceBotId);
