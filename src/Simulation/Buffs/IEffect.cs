namespace Kesh.Simulation.Buffs;

/// <summary>One thing that a buff does to the unit that carries it.</summary>
internal interface IEffect
{
    bool Active { get; }

    Buff Buff { get; }
}

/// <summary>Does its whole work when it is activated and is never active afterwards.</summary>
internal interface IImpactEffect : IEffect;

/// <summary>May refuse new buffs on the unit that carries it.</summary>
internal interface IBuffGroupChecker : IEffect
{
    bool IgnoreBuff(Buff buff);
}

internal interface ICharmEffect : IEffect;
