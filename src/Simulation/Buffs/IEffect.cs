namespace Kesh.Simulation.Buffs;

/// <summary>One of the things that a buff does.</summary>
internal interface IEffect
{
    bool Active { get; }

    Buff Buff { get; }
}

/// <summary>An effect that happens once. Its <see cref="IEffect.Active"/> is therefore always false.</summary>
internal interface IImpactEffect : IEffect;

/// <summary>An effect that may refuse new buffs for its unit.</summary>
internal interface IBuffGroupChecker : IEffect
{
    bool IgnoreBuff(Buff buff);
}

internal interface ICharmEffect : IEffect;
