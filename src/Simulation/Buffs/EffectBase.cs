using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>Base of every effect. What an effect needs of the fight it reaches through its buff.</summary>
internal abstract class EffectBase : IEffect
{
    protected EffectBase(Buff buff)
    {
        Buff = buff;
        IsImpact = this is IImpactEffect;
    }

    public Buff Buff { get; }

    public bool IsImpact { get; }

    public bool Active { get; protected set; }

    /// <summary>It keeps nothing from one activation to the next, so that its buff may begin again.</summary>
    public virtual bool IsReusable => IsImpact;

    protected FightState Fight => Buff.Fight;

    /// <summary>Who applied the buff.</summary>
    protected BattleUnit? Caster => Buff.Caster;

    /// <summary>Who carries it.</summary>
    protected BattleUnit Target => Buff.Target;

    public virtual void Activate(int frame) => Active = !IsImpact;

    /// <param name="clear">The unit drops everything at once: an effect that acts on its end stays quiet.</param>
    public virtual void Deactivate(bool clear) => Active = false;

    public virtual void Tick(int frame)
    {
    }

    /// <summary>Adds what it remembers from frame to frame.</summary>
    public virtual void AddTo(ref StateHasher hash) => hash.Add(Active);

    public override string ToString() => $"[Effect from {Buff}]";
}
