using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Deactivations;

// Rules that end a buff and are checked in every frame, instead of waiting for an event.

internal sealed class ByDurationDeactivation : Deactivation
{
    private readonly int _targetFrame;

    /// <param name="info">The duration. If it is null, it counts as 0 seconds.</param>
    public ByDurationDeactivation(DeactDurationInfo? info, Buff buff)
    {
        var seconds = info is null
            ? 0f
            : EffectUtils.GetModValue(info.Duration, buff.CasterLevelIndex, info.LevelMod);
        _targetFrame = Rounding.Add(buff.StartFrame, LogicFrames.FromSeconds(seconds));
        var battleCries = buff.Target.LastBattleCryFrame;
        if (info is not { WithBattleCry: true } && buff.StartFrame < battleCries)
        {
            // The battle cries, which are talents that units cast before they fight, haven't ended yet. So the duration
            // starts at their end.
            _targetFrame = Rounding.Add(_targetFrame, battleCries - buff.StartFrame);
        }
    }

    public override bool Check(int frame) => frame >= _targetFrame;

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_targetFrame);
    }
}

internal sealed class OnActivationDeactivation : Deactivation
{
    /// <summary>The only object of this class. All buffs can share it, because it has no state.</summary>
    public static readonly OnActivationDeactivation Instance = new();

    public override bool Check(int frame) => true;
}

/// <summary>Ends the buff when the unit has covered a distance, jumps included, or when it attacks a castle.</summary>
internal sealed class ByReachedDistanceDeactivation(DeactDistanceInfo info, Buff buff) : Deactivation
{
    private readonly BattleUnit _unit = buff.Target;
    private readonly float _trackDistance =
        EffectUtils.GetModValue(info.Distance, buff.CasterLevelIndex, info.LevelMod) * buff.Fight.Field.SlotHeight;

    private LogicPoint _lastTrackPosition = buff.Target.LogicPosition;
    private float _distance;

    public override bool Check(int frame)
    {
        var step = LogicPoint.Distance(_lastTrackPosition, _unit.LogicPosition);
        _lastTrackPosition = _unit.LogicPosition;
        _distance += step;
        return _trackDistance <= _distance || _unit.IsAttackingCastle;
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_distance);
    }
}

internal sealed class ColumnAccompaniedDeactivation(Buff buff) : Deactivation
{
    public override bool Check(int frame) => buff.Fight.Targets.HasCompany(buff.Target);
}

/// <summary>Ends the buff when the unit stops after it has walked.</summary>
internal sealed class StopMovingDeactivation(Buff buff) : Deactivation
{
    private bool _startMoving;

    public override bool Check(int frame)
    {
        var walking = buff.Target.IsWalking;
        if (_startMoving)
        {
            return !walking;
        }

        _startMoving = walking;
        return false;
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_startMoving);
    }
}
