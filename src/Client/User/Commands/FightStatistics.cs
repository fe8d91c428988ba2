using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Simulation.Units;

namespace Kesh.Client.User.Commands;

/// <summary>Statistics about a battle for the server. Durations are in seconds of game time.</summary>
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

    /// <summary>Ranks of the modifiers, by modifier id.</summary>
    public IReadOnlyDictionary<int, int> Modifiers { get; init; } = new Dictionary<int, int>();

    public int MinFps { get; init; }

    public int AverageFps { get; init; }

    /// <summary>Whether the player left the battle before it was decided.</summary>
    public bool IsEscaper { get; init; }

    public bool IsAdAvailable { get; init; }

    public int OpponentId { get; init; }

    public int OpponentRating { get; init; }

    public int OpponentRatingMax { get; init; }

    public bool OpponentLeave { get; init; }

    public bool IsBotFight { get; init; }
}

/// <param name="RoundWinner">
/// Id of the player who won the round. If nobody won, this is the opponent's id; if the round wasn't finished, 0.
/// </param>
/// <param name="FightDuration">Time from the end of the preparation to the end of the round, in seconds.</param>
/// <param name="PrepareDuration">Length of the preparation, in seconds.</param>
/// <param name="EnemyLeftCastleHp">Hit points that the opponent's castle had left.</param>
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

/// <summary>A unit that the player or their partner had on the field when the battle's last fight began.</summary>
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

/// <summary>Damage that the player's units dealt or took.</summary>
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

    /// <summary>How much of <see cref="Damage"/> the unit took. The rest is damage that it dealt.</summary>
    public int TakenDamage { get; init; }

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
        if (TakenDamage > 0)
        {
            // Quests count only damage that the player's units deal.
            damage["taken"] = TakenDamage;
        }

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

/// <summary>A participant of a battle. If it is a bot, <paramref name="ReplaceBotId"/> is the bot's id.</summary>
public sealed record FightParticipant(
    int PlayerId, Team Team, int CoopOrder, int Rating, int RatingMax, bool IsBot, int ReplaceBotId);
