using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Units;

/// <summary>Damage, death and healing. A unit can consist of several figures, which can die one by one.</summary>
public sealed partial class BattleUnit
{
    private bool IsSpared => _fight.SparesBlueUnits && Team == Team.Blue;

    private int ColumnOf(BattleUnit? owner) => (owner ?? this).LogicCoords.Col;

    /// <summary>
    /// Applies a hit and returns the damage after all modifiers. If the hit kills one of several figures, any damage
    /// beyond that is left out. For a single figure, the result may exceed the remaining hit points.
    /// </summary>
    internal int TakeDamage(BattleUnit? owner, int damage, DamageKind kind, int frame)
    {
        if (Hp <= 0 || IsSpared)
        {
            return 0;
        }

        var taken = Rounding.Floor(AfterModifiers(damage, kind));
        if (Card.SubunitsNumber > 1 && AliveSubunits > 1)
        {
            taken = LoseSubunit(owner, taken);
        }

        var before = Hp;
        // A modifier may turn a hit into healing. Healing never exceeds the maximum.
        Hp = int.Clamp(Rounding.Add(Hp, -(long)taken), 0, int.Max(Hp, FullHp));
        if (Hp <= 0)
        {
            Killer = owner;
        }

        SafeView?.PlayDamageEffect();
        SafeView?.SetHp(Hp);
        _fight.OnUnitDamage(new(owner, this, damage, taken, before, Hp, frame, ColumnOf(owner)));
        DamageTaken?.Invoke(owner, damage, kind);
        return taken;
    }

    /// <summary>Takes all hit points, whatever buffs the unit has. Returns their number.</summary>
    internal int Kill(BattleUnit? owner, int frame)
    {
        if (Hp <= 0 || IsSpared)
        {
            return 0;
        }

        if (Card.SubunitsNumber > 0)
        {
            AliveSubunits = 0;
        }

        Killer = owner;
        var before = Hp;
        Hp = 0;
        SafeView?.PlayDamageEffect();
        SafeView?.SetHp(0);
        _fight.OnUnitDamage(new(owner, this, before, before, before, 0, frame, ColumnOf(owner)));
        DamageTaken?.Invoke(owner, before, DamageKind.Direct);
        return before;
    }

    internal void SilentKill() => Hp = 0;

    /// <summary>
    /// Adds hit points up to the maximum. This saves a unit that has none left, unless its state is already
    /// <see cref="BattleUnitStatesE.Dead"/>.
    /// </summary>
    internal void Heal(BattleUnit? owner, int value)
    {
        var before = Hp;
        Hp = int.Min(_cachedParams.Hp, Rounding.Add(before, value));
        _fight.Events.UnitHealed(
            new(owner, this, value, Hp - before, before, Hp, _fight.Frame, ColumnOf(owner)));
        SafeView?.SetHp(Hp);
    }

    private float AfterModifiers(int damage, DamageKind kind)
    {
        float result = damage;
        if (kind == DamageKind.Direct)
        {
            return result;
        }

        if (!IsChannelAllow(BattleUnitChannelsE.TakeDamage))
        {
            return 0f;
        }

        foreach (var modifier in BuffHolder.IncomeDamageModifiers)
        {
            if (modifier.Active)
            {
                result *= modifier.GetIncomeDamageModifier(kind);
            }
        }

        return result;
    }

    /// <summary>
    /// Kills a figure if the hit is strong enough. A hit can't kill more than one, so any damage beyond that is lost.
    /// Returns the number of hit points that the unit loses.
    /// </summary>
    private int LoseSubunit(BattleUnit? owner, int taken)
    {
        var threshold = Rounding.Floor(_cachedParams.Hp * (AliveSubunits - 1) / (float)Card.SubunitsNumber);
        var left = Rounding.Add(Hp, -(long)taken);
        if (left <= threshold)
        {
            AliveSubunits--;
            SafeView?.LoadSubunitAnimations(AliveSubunits);
            _fight.OnSubUnitDeath(new(AliveSubunits + 1, this, owner));
        }

        return Hp - int.Max(threshold, left);
    }
}
