using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Units;

/// <summary>The hash of the unit's state, and the state that a mob keeps from round to round.</summary>
public sealed partial class BattleUnit
{
    /// <summary>Returns a hash of most values that decide what the unit does next.</summary>
    public ulong StateHash()
    {
        var hash = default(StateHasher);
        hash.Add(UniqId);
        hash.Add(Card.Id);
        hash.Add((int)State);
        hash.Add((int)Team);
        hash.Add(Hp);
        hash.Add(_cachedParams.Hp);
        hash.Add(_cachedParams.Damage);
        hash.Add(_cachedParams.AttackSpeed);
        hash.Add(Speed);
        hash.Add(AliveSubunits);
        hash.Add(LogicPosition);
        hash.Add(LogicDirection);
        hash.Add(LogicCoords.HasValue);
        hash.Add(LogicCoords.Row);
        hash.Add(LogicCoords.Col);
        hash.Add(LogicTargetCoords.Row);
        hash.Add(DisabledChannels);
        hash.Add(SamePositionUnitsCount);
        hash.Add(NextAttackDistance);
        hash.Add(AttackTarget?.UniqId ?? 0);
        hash.Add(_startAttackFrame);
        hash.Add(_impactAttackFrame);
        hash.Add(LastAttackFrame);
        hash.Add(LastTalentFrame);
        hash.Add(StartFightFrame);
        hash.Add(_sameVictimAttacksCount);
        hash.Add(_lastVictim?.UniqId ?? 0);
        hash.Add(BulletOffsetCounter);
        hash.Add(_nextBulletDestinationY ?? float.NaN);
        hash.Add(_nextBulletDestinationTarget?.UniqId ?? 0);
        hash.Add(Generation);
        foreach (var cooldown in _cooldowns)
        {
            hash.Add(cooldown.Limit);
            hash.Add(cooldown.Timer);
        }

        foreach (var cry in BattleCryQueue)
        {
            hash.Add(cry.Frame);
            hash.Add(cry.Talent.Id);
        }

        foreach (var buff in BuffHolder.Buffs)
        {
            buff.AddTo(ref hash);
        }

        foreach (var buff in BuffHolder.PendingBuffs)
        {
            hash.Add(buff.Card.Id);
        }

        return hash.Value;
    }

    internal PlacedMob GetMob() => new(SpecialCellId, LogicCoords with { HasValue = true })
    {
        UniqId = UniqId,
        Condition = new(
            Hp,
            FullHp,
            AliveSubunits,
            LastBattleCryFrame,
            [.. _cooldowns.Select(cooldown => (cooldown.Limit, cooldown.Timer))]),
    };

    /// <summary>
    /// Called after a round if a mob has other hit points in the master's fight than here. Takes over the master's
    /// number. If the mob has died only in this game's fight, it becomes alive and visible again.
    /// </summary>
    internal void Return(int hp)
    {
        Hp = hp;
        AliveSubunits = int.Max(1, AliveSubunits);
        SetState(BattleUnitStatesE.Idle, _fight.Frame);
        if (SafeView is null)
        {
            _fight.ShowUnit(this);
        }

        SafeView?.SetHp(hp);
    }

    /// <summary>
    /// Restores the state that a mob keeps from the previous round. If the mob's full hit points change, it keeps the
    /// same percentage of them.
    /// </summary>
    internal void Restore(MobCondition condition)
    {
        Hp = condition.Hp;
        _cachedParams = _cachedParams with { Hp = condition.FullHp };
        // A mob that was killed and then revived may have 0 figures. Give it one, because a unit of several figures
        // deals no damage without any.
        AliveSubunits = int.Max(1, condition.AliveSubunits);
        LastBattleCryFrame = condition.LastBattleCryFrame;
        for (var i = 0; i < _cooldowns.Length && i < condition.Cooldowns.Length; i++)
        {
            (_cooldowns[i].Limit, _cooldowns[i].Timer) = condition.Cooldowns[i];
        }
    }
}
