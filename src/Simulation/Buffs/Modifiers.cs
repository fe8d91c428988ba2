using Kesh.Simulation.Bullets;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

// What the unit asks of its effects whenever it calculates one of its values. Whether an effect that is no longer
// active still counts differs from value to value; the unit decides.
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
    /// <summary>Seconds; below 0 it says nothing.</summary>
    float Cooldown { get; }
}

/// <summary>Has a say in what a bullet does that reaches the unit.</summary>
internal interface IBulletApplier : IEffect
{
    void ApplyBulletPreCollision(BattleBullet bullet);

    void ApplyBulletPostCollision(BattleBullet bullet);

    void ApplyBulletOnDestination(BattleBullet bullet);
}
