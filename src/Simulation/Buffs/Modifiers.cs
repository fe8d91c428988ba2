using Kesh.Simulation.Bullets;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

// Effects that a unit reads when it calculates its values, such as damage or speed. While a buff is being removed, its
// effects are already inactive but still in the unit's lists. ISpeedModifier, ISpeedReplacer, IAttackCooldown and
// IBulletApplier count even then. The others don't.
internal interface IParamValuesModifier : IEffect
{
    ParamValues GetParamValues();
}

internal interface IDamageModifier : IEffect
{
    float GetDamageModifier();
}

internal interface ICastleDamageModifier : IEffect
{
    float GetCastleDamageModifier();
}

internal interface IIncomeDamageModifier : IEffect
{
    float GetIncomeDamageModifier(DamageKind kind);
}

internal interface ISpeedModifier : IEffect
{
    float GetSpeedModifier();

    bool IsRunning();
}

internal interface ISpeedReplacer : IEffect
{
    float GetSpeed();
}

internal interface IAttackCooldown : IEffect
{
    /// <summary>Time between two attacks, in seconds. Values below 0 are ignored.</summary>
    float Cooldown { get; }
}

/// <summary>An effect that can change what a bullet does when it reaches the unit.</summary>
internal interface IBulletApplier : IEffect
{
    void ApplyBulletPreCollision(BattleBullet bullet);

    void ApplyBulletPostCollision(BattleBullet bullet);

    void ApplyBulletOnDestination(BattleBullet bullet);
}
