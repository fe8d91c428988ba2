using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>Base class of all effects of buffs. An effect gets access to the fight through its buff.</summary>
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

    /// <summary>
    /// Whether the effect can be reused together with its buff, because it keeps nothing from one activation to the
    /// next.
    /// </summary>
    public virtual bool IsReusable => IsImpact;

    protected FightState Fight => Buff.Fight;

    /// <summary>The unit that counts as the buff's caster, if any.</summary>
    protected BattleUnit? Caster => Buff.Caster;

    /// <summary>The unit that has the buff.</summary>
    protected BattleUnit Target => Buff.Target;

    public virtual void Activate(int frame) => Active = !IsImpact;

    /// <param name="clear">
    /// Whether the buff has failed or the unit is losing all its buffs. If so, the effect still undoes its changes, but
    /// must not apply any further buffs.
    /// </param>
    public virtual void Deactivate(bool clear) => Active = false;

    public virtual void Tick(int frame)
    {
    }

    /// <summary>Adds values that the effect keeps between frames to the hash.</summary>
    public virtual void AddTo(ref StateHasher hash) => hash.Add(Active);

    public override string ToString() => $"[Effect from {Buff}]";
}
