using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>Base class of all effects of buffs. An effect gets access to the fight through its buff.</summary>
internal abstract class EffectBase(Buff buff) : IEffect
{
    public Buff Buff => buff;

    public bool Active { get; protected set; }

    protected FightState Fight => Buff.Fight;

    /// <summary>The unit that counts as the buff's caster, if any.</summary>
    protected BattleUnit? Caster => Buff.Caster;

    /// <summary>The unit that has the buff.</summary>
    protected BattleUnit Target => Buff.Target;

    /// <summary>
    /// Called when the buff starts. Overrides must call this method, because a buff ends if none of its effects is
    /// active.
    /// </summary>
    public virtual void Activate(int frame) => Active = this is not IImpactEffect;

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
