/*
 * Gathers a battle's figures from two sides: stream events report damage, buffs, heals, round
 * starts and an escape, while callers use the Log methods at the battle's turning points. Single
 * values live in the _fight record, which is replaced on each change. Rounds, damage and heals
 * grow in lists, and ToFightStatistics joins both. Durations are differences between stored times,
 * so LogBattleStart, LogRoundStarted, LogRoundPrepareFinished, LogRoundFinished and
 * LogBattleFinish must come in this order. The BattleReset event clears the figures.
 */
using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Battle.Buffs;
using Kesh.Core.Events;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;
using R3;
using ModifierParamTypesE = Kesh.Content.Battle.Buffs.ParamValuesModifierEffectInfo.ModifierParamTypesE;

namespace Kesh.Client.Battle.Match.Results;

/// <summary>Collects the statistics of a battle that are sent to the server.</summary>
public sealed class StatisticManager : ITickable, IDisposable
{
    /// <summary>Number of frames that are skipped at first when the lowest frame rate is measured.</summary>
    private const int UncountedFrames = 4;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly BattleContext _battleContext;
    private readonly AppContext _appContext;
    private readonly UserInfo _userInfo;
    private readonly PlayerManager _playerManager;
    private readonly FrameLoop _loop;
    private readonly List<RoundStatistics> _rounds = [];
    private readonly List<DamageStatistics> _damages = [];
    private readonly List<int> _heals = [];
    private FightStatistics _fight = new();
    /// <summary>
    /// Set by the RoundStarted event, not by the Log methods, and used to assign damage to its
    /// round.
    /// </summary>
    private int _currentRound;

    /// <summary>
    /// Whether the battle has a result. Players who leave afterwards don't count as having left early.
    /// </summary>
    private bool _isOver;
    private double _battleStartTime;
    private double _startRoundPrepareTime;
    private double _startRoundFightTime;
    /// <summary>
    /// Starts at the highest value, so that the first measured frame becomes the minimum.
    /// </summary>
    private int _minFps = int.MaxValue;
    private long _fpsSum;
    private int _fpsCount;
    private int _stunnedBuffCount;
    private int _slowedBuffCount;

    /// <summary>
    /// An escape counts only while _isOver is false, and it then stays set until a reset. A player
    /// who escapes during the battle remains an escaper after the result, while a first escape
    /// after the result leaves IsEscaper false.
    /// </summary>
    public StatisticManager(
        BattleContext battleContext, AppContext appContext, UserInfo userInfo, PlayerManager playerManager, FrameLoop loop)
    {
        (_battleContext, _appContext, _userInfo, _playerManager, _loop) = (battleContext, appContext, userInfo, playerManager, loop);
        _battleStartTime = Now;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(SyncEvent.BattleReset, Reset),
            Streams.Subscribe<BattleUnitDamageInfo>(SyncEvent.BattleUnitDamage, OnDamage),
            Streams.Subscribe<BattleUnitBuffInfo>(SyncEvent.BattleUnitBuffAdded, OnBuffAdded),
            Streams.Subscribe<BattleUnitHealInfo>(SyncEvent.BattleUnitHeal, OnHeal),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data => _currentRound = data.RoundIndex),
            Streams.Subscribe(UiEvent.BattleEscape, () => _fight = _fight with { IsEscaper = _fight.IsEscaper || !_isOver }));
    }

    public FightResultType BattleResult
    {
        get => _fight.BattleResult;
        set => _fight = _fight with { BattleResult = value };
    }

    /// <summary>Whether the player has left the battle early.</summary>
    public bool IsEscaper => _fight.IsEscaper;

    private double Now => _loop.Clock.Time;

    public void Dispose() => _subscriptions.Dispose();

    public void Tick()
    {
        // A frame without real time would divide by zero below.
        if (_loop.Clock.RealDelta <= 0f)
        {
            return;
        }

        var fps = (int)(1f / _loop.Clock.RealDelta);
        // The first four frames are left out of the minimum but still count for the average. The
        // cast above drops the fraction: a delta of 0.016 seconds gives 62.
        if (_fpsCount >= UncountedFrames)
        {
            _minFps = int.Min(_minFps, fps);
        }

        _fpsSum += fps;
        _fpsCount++;
    }

    public void LogBattleStart(Player opponent)
    {
        // Frame counters, buff counters and IsEscaper keep their values here; only Reset clears
        // them.
        _fight = _fight with
        {
            FightNumber = _battleContext.FightNumber,
            IsBotFight = opponent.IsBot,
            OpponentId = opponent.IsBot ? opponent.ReplaceBotId : opponent.PlayerId,
            OpponentRating = opponent.Rating,
            OpponentRatingMax = opponent.RatingMax,
            WinRoundsCount = 0,
        };
        _battleStartTime = Now;
        _rounds.Clear();
        _damages.Clear();
        _heals.Clear();
    }

    public void LogRoundStarted() => _startRoundPrepareTime = Now;

    /// <param name="roundIndex">Starts at 0.</param>
    /// <param name="units">All units on the field.</param>
    public void LogRoundPrepareFinished(int roundIndex, IEnumerable<BattleUnit> units)
    {
        _startRoundFightTime = Now;
        ChangeRound(roundIndex, round => round with { PrepareDuration = (float)(Now - _startRoundPrepareTime) });
        // Each round replaces the squad, so that of the last fight remains. Units are chosen by
        // team, not by owner; Describe marks those that the player owns.
        _fight = _fight with { LastPlayerSquad = [.. units.Where(IsOurs).Select(Describe)] };
    }

    public void LogRoundFinished(Player player, int roundIndex, PlayerEndRoundData data, int opponentId)
    {
        var isWon = data.RoundResult == FightResultType.Victory;
        // Only the named fields change, so the round keeps its PrepareDuration. Every result other
        // than Victory names the opponent as the winner. The castle's hit points are read at this
        // moment and don't come from data.
        ChangeRound(roundIndex, round => round with
        {
            RoundWinner = isWon ? player.PlayerId : opponentId,
            FightDuration = (float)(Now - _startRoundFightTime),
            EnemyLeftCastleHp = _playerManager.OpponentCastleHp.Value,
        });
        if (isWon)
        {
            _fight = _fight with { WinRoundsCount = _fight.WinRoundsCount + 1 };
        }
    }

    public void LogBattleFinish(PlayerBattleFinishData data)
    {
        _isOver = true;
        // The average is rounded down: a sum of 605 over 10 frames gives 60. Without frames it is
        // 0, which avoids a division by zero. Two modifiers with the same id would make
        // ToDictionary throw.
        _fight = _fight with
        {
            BattleResult = data.BattleResult,
            BattleTotalDuration = (float)(Now - _battleStartTime),
            MinFps = _minFps,
            AverageFps = _fpsCount == 0 ? 0 : (int)(_fpsSum / _fpsCount),
            Modifiers = _battleContext.Rules.Modifiers.ToDictionary(static entry => entry.Modifier.Id, static entry => entry.Rank),
        };
    }

    public void LogBotReplace() => _fight = _fight with { OpponentLeave = true };

    /// <summary>Returns a copy of the statistics.</summary>
    public FightStatistics ToFightStatistics() => _fight with
    {
        FightMode = _battleContext.FightMode,
        IsAdAvailable = _appContext.IsAdAvail.Value,
        Rounds = [.. _rounds],
        DamagesInfo = [.. _damages],
        Heals = [.. _heals],
        StunnedBuffCount = _stunnedBuffCount,
        SlowedBuffCount = _slowedBuffCount,
    };

    /// <summary>Whether the unit still fights for its original team.</summary>
    private static bool IsLoyal(BattleUnit unit) => unit.Team == unit.OriginalTeam;

    /// <summary>
    /// Goes by the owner and not by the team, which is why OnDamage checks IsLoyal as well.
    /// </summary>
    private bool IsOwn(BattleUnit unit) => unit.OwnerId == _userInfo.Id.Value;

    /// <summary>Whether the unit began the fight on the player's side.</summary>
    private bool IsOurs(BattleUnit unit) =>
        unit.OriginalTeam != Team.Mob && (unit.OriginalTeam == Team.Blue) == _battleContext.NormalAutoPositions;

    private SquadUnitStatistics Describe(BattleUnit unit) => new(
        unit.Card.Id, IsOwn(unit), unit.LogicCoords.Col, unit.LogicCoords.Row, unit.BuffCount, unit.OwnBuffCount, unit.SummonRoundIndex);

    private void ChangeRound(int index, Func<RoundStatistics, RoundStatistics> change)
    {
        // Fills gaps so that the index exists: with one round stored, index 2 adds two default
        // rounds, and only the last of them is changed.
        while (_rounds.Count <= index)
        {
            _rounds.Add(default);
        }

        _rounds[index] = change(_rounds[index]);
    }

    private void OnDamage(BattleUnitDamageInfo info)
    {
        // Count only damage that a unit has dealt.
        if (info.Attacker is not { } attacker)
        {
            return;
        }

        // Damage is recorded if an own, loyal unit deals it to a unit or a castle, or if such a
        // unit takes it. Other hits on a castle have no receiver and are dropped by the next
        // check. The entry below can therefore rely on a receiver whenever isOursAttacking is
        // false.
        var isOursAttacking = IsOwn(attacker) && IsLoyal(attacker);
        if (!isOursAttacking && !(info.Receiver is { } victim && IsOwn(victim) && IsLoyal(victim)))
        {
            return;
        }

        var entry = new DamageStatistics
        {
            UnitId = attacker.Card.Id, OursIsAttacker = isOursAttacking, RoundIndex = _currentRound, Damage = info.TakenDamage,
            Column = isOursAttacking ? attacker.LogicCoords.Col : info.Receiver!.LogicCoords.Col,
            IsMelee = attacker.Card.Attack == AttackKind.Melee,
        };
        if (info.Receiver is not { } receiver)
        {
            Add(entry with { IsCastleDamage = true, IsMelee = false });
        }
        else if (info.HpAfter <= 0)
        {
            // A kill is added directly, so it isn't merged with other hits. It counts only the hit
            // points that were left: a hit of 50 on a unit with 30 is stored as 30.
            _damages.Add(entry with { DamagedUnitId = receiver.Card.Id, IsKilled = true, Damage = info.HpBefore });
        }
        else
        {
            // When an own unit survives a hit, the entry goes under its card instead of the
            // attacker's.
            Add(isOursAttacking ? entry : entry with { UnitId = receiver.Card.Id, TakenDamage = entry.Damage });
        }
    }

    /// <summary>
    /// Adds the damage to the entry for the same card, round and kind of target, or adds a new entry.
    /// </summary>
    private void Add(in DamageStatistics entry)
    {
        // Two hits of 10 and 15 by the same card on units in the same round become one entry with
        // a damage of 25. Column, IsMelee and OursIsAttacker stay those of the first hit. Entries
        // for kills are passed over.
        for (var i = 0; i < _damages.Count; i++)
        {
            var known = _damages[i];
            if (!known.IsKilled && known.UnitId == entry.UnitId && known.IsCastleDamage == entry.IsCastleDamage
                && known.RoundIndex == entry.RoundIndex)
            {
                _damages[i] = known with { Damage = known.Damage + entry.Damage, TakenDamage = known.TakenDamage + entry.TakenDamage };
                return;
            }
        }

        _damages.Add(entry);
    }

    private void OnBuffAdded(BattleUnitBuffInfo info)
    {
        var buff = info.Buff;
        // Count only buffs on units that the player doesn't own, cast by one of the player's units
        // or by no unit.
        if (IsOwn(buff.Target) || (buff.Caster is { } caster && !IsOwn(caster)))
        {
            return;
        }

        // Effects are counted, not buffs: a buff that both changes speed and disables raises both
        // counters. An effect with several speed items counts once.
        foreach (var effect in buff.Card.Record.Conf.Effects)
        {
            switch (effect.Effects)
            {
                case ParamValuesModifierEffectInfo values when values.Items.Exists(static item => item.ParamType == ModifierParamTypesE.Speed):
                    _slowedBuffCount++;
                    break;
                case DisableChannelEffectInfo:
                    _stunnedBuffCount++;
                    break;
            }
        }
    }

    private void OnHeal(BattleUnitHealInfo info)
    {
        if (IsOwn(info.Target))
        {
            _heals.Add(info.TakenValue);
        }
    }

    private void Reset()
    {
        _fight = new FightStatistics();
        _isOver = false;
        _rounds.Clear();
        _damages.Clear();
        _heals.Clear();
        _currentRound = _fpsCount = _stunnedBuffCount = _slowedBuffCount = 0;
        _fpsSum = 0;
        _minFps = int.MaxValue;
        // These are 0 and not the current time, so durations are meaningful only once
        // LogBattleStart and the round's calls have set them again.
        _battleStartTime = _startRoundPrepareTime = _startRoundFightTime = 0.0;
    }
}
