/*
 * Sets the aim of the caster's next bullet at the moment when the buff is activated. Both effects
 * do all their work in Activate and change the caster, not the target that carries the buff;
 * without a caster they do nothing. The predicting effect first checks with CanPredict whether a
 * meeting point makes sense, and only then lets Predict calculate its Y coordinate.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Effects;

/// <summary>Aims the caster's next bullet at the place where the target is when the bullet is fired.</summary>
internal sealed class SetCasterNextBulletDestinationImpactEffect(Buff buff) : EffectBase(buff), IImpactEffect
{
    public override void Activate(int frame)
    {
        base.Activate(frame);
        Caster?.AimNextBulletAt(Target);
    }
}

/// <summary>
/// Aims the caster's next bullet at the place where it will meet the target. If the target can't walk or is attacking,
/// or the bullet can't reach it, aims at the target itself.
/// </summary>
internal sealed class SetCasterNextBulletPredictionImpactEffect(
    SetCasterNextBulletPredictionImpactEffectInfo info, Buff buff)
    : EffectBase(buff), IImpactEffect
{
    private const int MaxPasses = 99;

    public override void Activate(int frame)
    {
        base.Activate(frame);
        if (Caster is not { } caster)
        {
            return;
        }

        // A card without a bullet gets speed 0, which CanPredict rejects. Predict relies on that
        // check, because it divides by this speed.
        var bulletSpeed = caster.Card.Bullet?.Speed ?? 0f;
        if (CanPredict(caster, bulletSpeed))
        {
            caster.AimNextBulletAt(Predict(caster, bulletSpeed));
        }
        else
        {
            caster.AimNextBulletAt(Target);
        }
    }

    private static float Sign(float value) => value >= 0f ? 1f : -1f;

    /// <summary>
    /// The last condition compares directions. A target that moves away from the caster can be
    /// caught only by a bullet at least as fast; one that comes closer can be met at any bullet
    /// speed.
    /// </summary>
    private bool CanPredict(BattleUnit caster, float bulletSpeed) =>
        Target.Speed > 0f
        && caster.Card.Attack == AttackKind.Bullet
        && bulletSpeed > 0f
        && Target.State != BattleUnitStatesE.Attack
        && Target.IsChannelAllow(BattleUnitChannelsE.Walk)
        && (Sign(Target.LogicPosition.Y - caster.LogicPosition.Y) != Sign(Target.LogicDirection.Y)
            || bulletSpeed >= Target.Speed);

    private float Predict(BattleUnit caster, float bulletSpeed)
    {
        var from = caster.LogicPosition.Y;
        var forward = Target.LogicDirection.Y;
        var distance = LogicPoint.Distance(caster.LogicPosition, Target.LogicPosition);
        var share = Target.Speed / (bulletSpeed + Target.Speed);
        var tolerance = info.CheckDist * Fight.Field.SlotHeight;
        var meeting = 0f;
        // Each pass estimates the flight time from the last distance and moves the meeting point
        // between target and bullet. Example: caster at 0, target at 10 approaching with speed 1,
        // bullet speed 4, no delay, tolerance 0.1. Pass one gives 7.92 with the bullet at 10; pass
        // two puts both at 7.92 and stops. Without agreement, the last estimate is used.
        for (var pass = 0; pass < MaxPasses; pass++)
        {
            var flight = distance / bulletSpeed;
            var target = Target.LogicPosition.Y
                + ((info.AttackDelay + flight) * (forward * Target.Speed))
                + (tolerance * Sign(forward));
            var bullet = from + (flight * (bulletSpeed * caster.LogicDirection.Y));
            meeting = target + (share * (bullet - target));
            distance = MathF.Abs(from - meeting);
            if (MathF.Abs(meeting - bullet) <= tolerance)
            {
                break;
            }
        }

        return meeting;
    }
}
