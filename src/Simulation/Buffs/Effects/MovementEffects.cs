using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>
/// Makes the unit gradually faster while it walks. At full speed, the unit counts as running. When it hits an enemy or
/// a castle, it returns to its normal speed.
/// </summary>
internal sealed class RunOnMovingEffect(RunOnMovingEffectInfo info, Buff buff) : EffectBase(buff), ISpeedModifier
{
    private readonly int _lastBattleCryFrame = buff.Target.LastBattleCryFrame;
    private float _speedModifier = 1f;
    private bool _running;
    private bool _needStopRunningOnNextTick;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        Target.AttackedEnemy += StopRunning;
    }

    public override void Tick(int frame)
    {
        if (Target.IsWalking)
        {
            var frames = info.AccelerateDuration / LogicFrames.Length;
            var walked = frame - int.Max(Target.StartWalkingFrame, _lastBattleCryFrame);
            var share = frames > 0f ? float.Clamp(walked / frames, 0f, 1f) : 1f;
            var modifier = EffectUtils.GetModValue(info.Modifier, Target.LevelIndex, info.LevelMod);
            _speedModifier = 1f + ((modifier - 1f) * share);
            _running = share == 1f;
        }

        // Stop running after an attack even if the unit isn't walking any more. Otherwise, the next attacks that it
        // makes while standing would count as made on the run, too.
        if (_needStopRunningOnNextTick)
        {
            _speedModifier = 1f;
            _running = false;
            _needStopRunningOnNextTick = false;
            // The unit must stop running now, because damage from the attack's talents later in this frame must not
            // count as dealt on the run.
            Target.CalcRunning();
        }
    }

    public override void Deactivate(bool clear)
    {
        Target.AttackedEnemy -= StopRunning;
        base.Deactivate(clear);
    }

    public float GetSpeedModifier() => _speedModifier;

    public bool IsRunning() => _running;

    private void StopRunning() => _needStopRunningOnNextTick = true;

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_speedModifier);
        hash.Add(_running);
        hash.Add(_needStopRunningOnNextTick);
    }
}

/// <summary>
/// Moves the unit along its column in every frame, even while it attacks, and stops it at the edge of the field.
/// </summary>
internal sealed class MoveLineEffect(MoveLineEffectInfo info, Buff buff) : EffectBase(buff)
{
    private float _minY;
    private float _maxY;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        var field = Fight.Field;
        var col = Target.LogicCoords.Col;
        _minY = field.GetLogicPosition(0, col).Y - (field.SlotHeight * 0.5f);
        _maxY = field.GetLogicPosition(field.Rows - 1, col).Y + (field.SlotHeight * 0.5f);
        var animation = info.Animation.Data;
        if (!string.IsNullOrEmpty(animation.Animation))
        {
            Target.IdleAnimation.Add(this, animation.Animation, animation.Priority);
            Target.WalkAnimation.Add(this, animation.Animation, animation.Priority);
            Target.SafeView?.PlayLoop(animation.Animation);
        }

        Target.AddChannelDisabler(BattleUnitChannelsE.Walk, this);
    }

    public override void Tick(int frame)
    {
        var step = Target.LogicDirection
            * info.Speed
            * (1f + (Target.LevelIndex * info.LevelMod))
            * Fight.Field.SlotHeight
            * LogicFrames.Length;
        var next = Target.LogicPosition + step;
        next = next with { Y = float.Clamp(next.Y, _minY, _maxY) };
        Target.MoveTo(Fight.GetCoordsByLogic(next), next);
    }

    public override void Deactivate(bool clear)
    {
        Target.RemoveChannelDisabler(BattleUnitChannelsE.Walk, this);
        Target.IdleAnimation.Remove(this);
        Target.WalkAnimation.Remove(this);
        Target.UpdateWalkAnimation();
        base.Deactivate(clear);
    }
}
