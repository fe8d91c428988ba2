/*
 * Ends buffs after events that the target unit or the fight raises. Each rule subscribes in its
 * constructor, and its handler only records progress in fields. Check then reports the recorded
 * result, so the buff isn't ended in the middle of the event. Dispose must be called when the buff
 * ends, or the event would keep the rule alive and go on calling it. AddTo hashes the fields that
 * change after construction.
 */
using Kesh.Content.Battle.Buffs;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs.Deactivations;

// Rules that end a buff after an event. Once a rule is met, the buff ends at the next check.

internal sealed class ByAttackDeactivation : Deactivation
{
    private readonly BattleUnit _unit;
    private int _attacksLeft;
    /// <summary>
    /// Once true, this stays true, so a rule that is met between two checks isn't missed.
    /// </summary>
    private bool _result;

    public ByAttackDeactivation(DeactAttackInfo info, Buff buff)
    {
        _unit = buff.Target;
        _attacksLeft = info.AttackCount;
        _unit.AttackImpacted += OnAttack;
    }

    public override bool Check(int frame) => _result;

    public override void Dispose() => _unit.AttackImpacted -= OnAttack;

    /// <summary>Counts down the attacks. A rule whose number of attacks is 0 never ends the buff.</summary>
    private void OnAttack()
    {
        // The comparison uses the value before the decrement. With 2 attacks, the first compares 2
        // and leaves 1, and the second compares 1 and ends the buff.
        if (_attacksLeft-- == 1)
        {
            _result = true;
            // Stops counting at once, so later attacks don't change the hashed counter. The buff's
            // own call of Dispose then finds no handler to remove.
            Dispose();
        }
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_attacksLeft);
        hash.Add(_result);
    }
}

internal sealed class OnAttackedDeactivation : Deactivation
{
    private readonly BattleUnit _unit;
    private readonly int _damageTarget;
    private int _damageValue;
    private bool _result;

    public OnAttackedDeactivation(DeactOnAttackedInfo info, Buff buff)
    {
        _unit = buff.Target;
        // The limit is fixed when the rule is created. With a DamageSum of 100, a LevelMod of 10
        // and level index 2, it is 120.
        _damageTarget = EffectUtils.GetModValueToInt(info.DamageSum, buff.CasterLevelIndex, info.LevelMod);
        _unit.DamageTaken += OnDamage;
    }

    public override bool Check(int frame) => _result;

    public override void Dispose() => _unit.DamageTaken -= OnDamage;

    private void OnDamage(BattleUnit? attacker, int damage, DamageKind kind)
    {
        _damageValue = Rounding.Add(_damageValue, damage);
        // Damage from all attackers and of all kinds is summed. If the target is 0 or less, the
        // first event meets the rule, even one with 0 damage, but nothing happens before an event.
        _result |= _damageValue >= _damageTarget;
    }

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_damageValue);
        hash.Add(_result);
    }
}

internal sealed class OnStateChangedDeactivation : Deactivation
{
    private readonly DeactOnStateChangedInfo _info;
    private readonly BattleUnit _unit;
    private bool _result;

    public OnStateChangedDeactivation(DeactOnStateChangedInfo info, Buff buff)
    {
        _info = info;
        _unit = buff.Target;
        _unit.StateChanged += OnStateChanged;
    }

    public override bool Check(int frame) => _result;

    public override void Dispose() => _unit.StateChanged -= OnStateChanged;

    /// <summary>
    /// Matches either the state that the unit has entered or the one it has left. Both are read
    /// during the event, so State and LastState must be up to date before it is raised. A short
    /// visit to a matching state counts even if it is over by the next check.
    /// </summary>
    private void OnStateChanged() =>
        _result |= StateLists.Match(_info.InStates, _unit.State)
            || StateLists.Match(_info.OutStates, _unit.TriggerData.LastState);

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_result);
    }
}

internal sealed class OnCastleDamagedDeactivation : Deactivation
{
    private readonly DeactOnCastleDamagedInfo _info;
    /// <summary>
    /// The buff is kept instead of its unit's team, because a CharmEffect can change the team while
    /// the rule is waiting. The handler therefore reads the team at each hit.
    /// </summary>
    private readonly Buff _buff;
    private bool _castleAttacked;

    public OnCastleDamagedDeactivation(DeactOnCastleDamagedInfo info, Buff buff)
    {
        _info = info;
        _buff = buff;
        _buff.Fight.CastleDamaged += OnCastleDamaged;
    }

    public override bool Check(int frame) => _castleAttacked;

    public override void Dispose() => _buff.Fight.CastleDamaged -= OnCastleDamaged;

    /// <summary>
    /// Called when any unit has hit a castle. If the rule asks for the enemy's castle, every hit counts. Otherwise,
    /// only hits by opponents of the buffed unit count.
    /// </summary>
    private void OnCastleDamaged(BattleUnit attacker) =>
        _castleAttacked |= _info.EnemyCastle || attacker.Team != _buff.Target.Team;

    public override void AddTo(ref StateHasher hash)
    {
        base.AddTo(ref hash);
        hash.Add(_castleAttacked);
    }
}
