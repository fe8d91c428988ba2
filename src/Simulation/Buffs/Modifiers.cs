using Kesh.Simulation.Bullets;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

// Effects that change a unit's values, such as damage or speed, or what bullets do to the unit.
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
