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

    private EffectContainer<IParamValuesModifier> _paramValuesModifiers;
    private EffectContainer<IDamageModifier> _damageModifiers;
    private EffectContainer<ICastleDamageModifier> _castleDamageModifiers;
    private EffectContainer<IIncomeDamageModifier> _incomeDamageModifiers;
    private EffectContainer<ISpeedModifier> _speedModifiers;
    private EffectContainer<ISpeedReplacer> _speedReplacers;
    private EffectContainer<IAttackCooldown> _attackCooldowns;
    private EffectContainer<IBulletApplier> _bulletAppliers;
    private EffectContainer<IBuffGroupChecker> _groupCheckers;
    private EffectContainer<ICharmEffect> _charms;

    internal BuffHolder(FightState fight, BattleUnit owner)
    {
        _fight = fight;
        _owner = owner;
    }

    /// <summary>The activated buffs, in the order of their activation.</summary>
    public IReadOnlyList<Buff> Buffs => _buffs;

    internal ReadOnlySpan<IParamValuesModifier> ParamValuesModifiers => _paramValuesModifiers.Effects;

    internal ReadOnlySpan<IDamageModifier> DamageModifiers => _damageModifiers.Effects;

    internal ReadOnlySpan<ICastleDamageModifier> CastleDamageModifiers => _castleDamageModifiers.Effects;

    internal ReadOnlySpan<IIncomeDamageModifier> IncomeDamageModifiers => _incomeDamageModifiers.Effects;

    internal ReadOnlySpan<ISpeedModifier> SpeedModifiers => _speedModifiers.Effects;

    internal ReadOnlySpan<ISpeedReplacer> SpeedReplacers => _speedReplacers.Effects;

    internal ReadOnlySpan<IAttackCooldown> AttackCooldowns => _attackCooldowns.Effects;

    internal ReadOnlySpan<IBulletApplier> BulletAppliers => _bulletAppliers.Effects;

    internal ReadOnlySpan<IBuffGroupChecker> GroupCheckers => _groupCheckers.Effects;

    internal ReadOnlySpan<ICharmEffect> Charms => _charms.Effects;

    /// <summary>New buffs. They leave the list when an update has activated or refused all of them.</summary>
    internal IReadOnlyList<Buff> PendingBuffs => _newBuffs;

    internal void Add(Buff buff) => _newBuffs.Add(buff);

    internal void Remove(Buff buff)
    {
        if (!buff.IsReleased && !_deactivatedBuffs.Contains(buff))
        {
            _deactivatedBuffs.Add(buff);
        }
    }

    internal void Tick(int frame)
    {
        for (var i = 0; i < _buffs.Count; i++)
        {
            var buff = _buffs[i];
            if (buff.Activated)
            {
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
            buff.Release();
        }

        _buffs.Clear();
        _newBuffs.Clear();
        _deactivatedBuffs.Clear();
        _paramValuesModifiers.Clear();
        _damageModifiers.Clear();
        _castleDamageModifiers.Clear();
        _incomeDamageModifiers.Clear();
        _speedModifiers.Clear();
        _speedReplacers.Clear();
        _attackCooldowns.Clear();
        _bulletAppliers.Clear();
        _groupCheckers.Clear();
        _charms.Clear();
    }

    public override string ToString() => $"{_owner.Code}: {string.Join(", ", _buffs)}";

    private void Activate(Buff buff, int frame)
    {
        if (buff.Card.IsNotStackable && Holds(buff))
        {
            buff.Release();
            return;
        }

        _buffs.Add(buff);
        _fight.RunningBuff = buff;
        try
        {
            buff.Activate(frame);
            AddToContainers(buff);
            _fight.Events.BuffAdded(buff);
        }
        catch (Exception error)
        {
            buff.Break(error);
            Remove(buff);
        }
    }

    private void Deactivate(Buff buff)
    {
        _fight.RunningBuff = buff;
        if (buff.Activated)
        {
            buff.Deactivate(clear: false);
        }

        _buffs.Remove(buff);
        _newBuffs.Remove(buff);
        RemoveFromContainers(buff);
        buff.Release();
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

    private void AddToContainers(Buff buff)
    {
        _paramValuesModifiers.TryAdd(buff);
        _damageModifiers.TryAdd(buff);
        _castleDamageModifiers.TryAdd(buff);
        _incomeDamageModifiers.TryAdd(buff);
        _speedModifiers.TryAdd(buff);
        _speedReplacers.TryAdd(buff);
        _attackCooldowns.TryAdd(buff);
        _bulletAppliers.TryAdd(buff);
        _groupCheckers.TryAdd(buff);
        _charms.TryAdd(buff);
    }

    private void RemoveFromContainers(Buff buff)
    {
        _paramValuesModifiers.Remove(buff);
        _damageModifiers.Remove(buff);
        _castleDamageModifiers.Remove(buff);
        _incomeDamageModifiers.Remove(buff);
        _speedModifiers.Remove(buff);
        _speedReplacers.Remove(buff);
        _attackCooldowns.Remove(buff);
        _bulletAppliers.Remove(buff);
        _groupCheckers.Remove(buff);
        _charms.Remove(buff);
    }
}
