/*
 * Keeps a unit's buffs in step with the effects that other code looks up by type. Add and Remove
 * only queue a buff; ApplyChanges activates the new ones, moves them to _buffs and then takes out
 * the ended ones. Tick runs the active buffs and queues those that have ended, so they stay in
 * Buffs until the next ApplyChanges. While a buff's code runs, _fight.RunningBuff points to it,
 * and any buff created meanwhile joins its chain. An exception during a tick or an activation ends
 * only the buff concerned.
 */
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>
/// The buffs of one unit. Additions and removals are collected and carried out later, because effects can add and
/// remove buffs while the unit's buffs are being processed.
/// </summary>
public sealed class BuffHolder
{
    /// <summary>Initial size of the lists. Most units never have more buffs than this at once.</summary>
    private const int Room = 8;

    private readonly FightState _fight;
    private readonly BattleUnit _owner;
    private readonly List<Buff> _buffs = new(Room);
    private readonly List<Buff> _newBuffs = new(Room);
    private readonly List<Buff> _deactivatedBuffs = new(Room);
    /// <summary>
    /// The typed containers below, gathered so that activation, removal and clearing reach each of
    /// them in one loop.
    /// </summary>
    private readonly List<IEffectContainer> _containers = new(10);

    internal BuffHolder(FightState fight, BattleUnit owner)
    {
        _fight = fight;
        _owner = owner;
        ParamValuesModifiers = AddContainer<IParamValuesModifier>();
        DamageModifiers = AddContainer<IDamageModifier>();
        CastleDamageModifiers = AddContainer<ICastleDamageModifier>();
        IncomeDamageModifiers = AddContainer<IIncomeDamageModifier>();
        SpeedModifiers = AddContainer<ISpeedModifier>();
        SpeedReplacers = AddContainer<ISpeedReplacer>();
        AttackCooldowns = AddContainer<IAttackCooldown>();
        BulletAppliers = AddContainer<IBulletApplier>();
        GroupCheckers = AddContainer<IBuffGroupChecker>();
        Charms = AddContainer<ICharmEffect>();
    }

    /// <summary>The activated buffs, in the order of their activation.</summary>
    public IReadOnlyList<Buff> Buffs => _buffs;

    internal EffectContainer<IParamValuesModifier> ParamValuesModifiers { get; }

    internal EffectContainer<IDamageModifier> DamageModifiers { get; }

    internal EffectContainer<ICastleDamageModifier> CastleDamageModifiers { get; }

    internal EffectContainer<IIncomeDamageModifier> IncomeDamageModifiers { get; }

    internal EffectContainer<ISpeedModifier> SpeedModifiers { get; }

    internal EffectContainer<ISpeedReplacer> SpeedReplacers { get; }

    internal EffectContainer<IAttackCooldown> AttackCooldowns { get; }

    internal EffectContainer<IBulletApplier> BulletAppliers { get; }

    internal EffectContainer<IBuffGroupChecker> GroupCheckers { get; }

    internal EffectContainer<ICharmEffect> Charms { get; }

    /// <summary>New buffs. They leave the list when an update has activated or refused all of them.</summary>
    internal IReadOnlyList<Buff> PendingBuffs => _newBuffs;

    /// <summary>
    /// Buff.Apply must have run before the next ApplyChanges, because activation needs the target
    /// and effects that it sets.
    /// </summary>
    internal void Add(Buff buff) => _newBuffs.Add(buff);

    internal void Remove(Buff buff)
    {
        // Without these checks, a buff removed twice would undo its effects twice and report its
        // removal twice.
        if (!buff.IsReleased && !_deactivatedBuffs.Contains(buff))
        {
            _deactivatedBuffs.Add(buff);
        }
    }

    internal void Tick(int frame)
    {
        // An index loop simply ends if an effect causes Clear to empty the list, where a foreach
        // would throw.
        for (var i = 0; i < _buffs.Count; i++)
        {
            var buff = _buffs[i];
            if (buff.Activated)
            {
                // Lets new buffs take their depth from this one. If it has depth 3 and started in
                // frame 10, a buff it causes in frame 11 gets depth 4, and one in frame 12 gets 0.
                _fight.RunningBuff = buff;
                try
                {
                    buff.Tick(frame);
                }
                catch (Exception error)
                {
                    buff.Break(error);
                }

                if (!buff.Alive)
                {
                    Remove(buff);
                }
            }
        }

        // Buffs created from here on don't follow from a buff and must not join the last one's
        // chain.
        _fight.RunningBuff = null;
    }

    /// <summary>Activates new buffs, then carries out the removals.</summary>
    internal void ApplyChanges(int frame)
    {
        // An activation may give further buffs to this unit. They are activated in the same loop.
        for (var i = 0; i < _newBuffs.Count; i++)
        {
            Activate(_newBuffs[i], frame);
        }

        _newBuffs.Clear();
        // Removals come second, so a buff added and removed before the same update is still
        // activated and then deactivated. Removals queued by a deactivation are handled in this
        // loop, but buffs added by one wait for the next update.
        for (var i = 0; i < _deactivatedBuffs.Count; i++)
        {
            Deactivate(_deactivatedBuffs[i]);
        }

        _deactivatedBuffs.Clear();
        _fight.RunningBuff = null;
    }

    /// <summary>Removes all buffs at once, without raising any events.</summary>
    internal void Clear()
    {
        for (var i = 0; i < _buffs.Count; i++)
        {
            if (_buffs[i].Activated)
            {
                _buffs[i].Deactivate(clear: true);
            }

            _buffs[i].Release();
        }

        foreach (var buff in _newBuffs)
        {
            // These were never activated, so there is nothing to undo, but they must stop counting
            // as living in their chains.
            buff.Release();
        }

        _buffs.Clear();
        _newBuffs.Clear();
        _deactivatedBuffs.Clear();
        foreach (var container in _containers)
        {
            container.Clear();
        }
    }

    public override string ToString() => $"{_owner.Code}: {string.Join(", ", _buffs)}";

    private void Activate(Buff buff, int frame)
    {
        // A buff of the same card that is only queued for removal is still in _buffs, so it blocks
        // the new one as well.
        if (buff.Card.IsNotStackable && Holds(buff))
        {
            buff.Release();
            return;
        }

        // Added before activation, so effects that look at the unit's buffs while starting already
        // find this one.
        _buffs.Add(buff);
        _fight.RunningBuff = buff;
        try
        {
            buff.Activate(frame);
            foreach (var container in _containers)
            {
                container.TryAdd(buff);
            }

            _fight.Events.BuffAdded(buff);
        }
        catch (Exception error)
        {
            // Break marks the buff as activated, so the removal loop of the same update lets its
            // effects undo what they had begun.
            buff.Break(error);
            Remove(buff);
        }
    }

    private void Deactivate(Buff buff)
    {
        _fight.RunningBuff = buff;
        // False for a buff that was queued for removal and then refused by Activate.
        if (buff.Activated)
        {
            buff.Deactivate(clear: false);
        }

        _buffs.Remove(buff);
        _newBuffs.Remove(buff);
        foreach (var container in _containers)
        {
            container.Remove(buff);
        }

        buff.Release();
        // Comes last, so whatever reacts finds the buff gone from the lists and containers.
        // RunningBuff is still set, so buffs given in response continue its chain.
        _fight.OnBuffRemoved(buff);
    }

    private bool Holds(Buff buff)
    {
        foreach (var held in _buffs)
        {
            if (ReferenceEquals(held.Card, buff.Card))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// Containers must be created through this method; one that isn't in _containers would never be
    /// filled or cleared.
    /// </summary>
    private EffectContainer<T> AddContainer<T>()
        where T : class, IEffect
    {
        var container = new EffectContainer<T>();
        _containers.Add(container);
        return container;
    }
}
