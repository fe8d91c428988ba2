using Kesh.Content.Battle;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Units;

/// <summary>Hit points, combat values and attacks.</summary>
public sealed partial class BattleUnit
{
    private ParamValues _cachedParams;
    private int _startAttackFrame;
    private int _preImpactAttackFrame;
    private int _impactAttackFrame;
    private int _sameVictimAttacksCount;
    private BattleUnit? _lastVictim;
    private bool _waitingFirstAttack = true;
    private float? _nextBulletDestinationY;
    private BattleUnit? _nextBulletDestinationTarget;

    /// <summary>
    /// Values that follow from the card, its level and the cards that strengthen it, before any buffs.
    /// </summary>
    public ParamValues BaseParams { get; }

    public int Hp { get; private set; }

    public int FullHp => _cachedParams.Hp;

    public int AliveSubunits { get; private set; }

    /// <summary>The unit that brought the hit points to 0, or null.</summary>
    public BattleUnit? Killer { get; private set; }

    /// <summary>
    /// The enemy that this unit attacks; null if none is within reach. The last target is kept while the unit can't
    /// attack, for example during a talent, so check <see cref="IsAttackingEnemy"/> too.
    /// </summary>
    public BattleUnit? AttackTarget { get; internal set; }

    /// <summary>Last frame of the current attack's animation.</summary>
    internal int LastAttackFrame { get; private set; }

    /// <summary>
    /// Counter that selects the offset for the next bullet, because bullets use the card's offsets in turn.
    /// </summary>
    internal int BulletOffsetCounter { get; set; }

    internal OverrideContainer<string> AttackAnimation { get; } = new();

    internal OverrideContainer<BulletDef> OverrideBullet { get; } = new();

    /// <summary>Raised when the unit has hit a unit or a castle, not only with an attack.</summary>
    internal event Action? AttackedEnemy;

    internal event Action? AttackImpacted;

    /// <summary>
    /// Raised when the unit was hit, with the attacker, the damage before the unit's own modifiers and the kind of
    /// damage.
    /// </summary>
    internal event Action<BattleUnit?, int, DamageKind>? DamageTaken;

    internal void SetAliveSubunits(int value) => AliveSubunits = value;

    /// <summary>
    /// Calculates the unit's values from its base values and buffs. The percentage of hit points stays the same.
    /// </summary>
    internal void CalcParamValues()
    {
        var sum = default(ParamValues);
        foreach (var modifier in BuffHolder.ParamValuesModifiers)
        {
            if (modifier.Active)
            {
                sum += modifier.GetParamValues();
            }
        }

        var values = BaseParams + sum;
        var oldFull = _cachedParams.Hp;
        Hp = int.Min(oldFull == 0 ? 0 : Share(Hp, values.Hp, oldFull), values.Hp);
        _cachedParams = values;
        if (SafeView is { } view)
        {
            view.SetMaxHp(values.Hp);
            view.SetHp(Hp);
        }
    }

    internal float CalculateAttackCooldown()
    {
        var shortest = -1f;
        foreach (var effect in BuffHolder.AttackCooldowns)
        {
            var cooldown = effect.Cooldown;
            if (shortest < 0f || (cooldown >= 0f && cooldown < shortest))
            {
                shortest = cooldown;
            }
        }

        return shortest >= 0f ? shortest : 1f / _cachedParams.AttackSpeed;
    }

    internal bool CanStartAttack(int frame) =>
        Card.Attack != AttackKind.None
        && LastTalentFrame + 1 < frame
        && LogicFrames.FromSeconds(CalculateAttackCooldown()) < int.Abs(frame - _startAttackFrame);

    internal void StartAttack(int frame)
    {
        if (_waitingFirstAttack)
        {
            _waitingFirstAttack = false;
            _fight.Events.UnitFirstAttack(this);
        }

        var delay = int.Max(0, LogicFrames.FromSeconds(Card.AttackDelay) - 1);
        var limit = int.Max(delay + 1, LogicFrames.FromSeconds(CalculateAttackCooldown()));
        var seconds = PlayAttackAnimation(limit);
        _startAttackFrame = frame;
        _preImpactAttackFrame = frame + delay;
        _impactAttackFrame = frame + delay + 1;
        LastAttackFrame = frame + LogicFrames.FromSeconds(seconds);
        _fight.Events.AttackStarted(this);
    }

    internal bool CanPreImpactAttack(int frame) =>
        frame == _preImpactAttackFrame && Card.Attack != AttackKind.None;

    internal bool CanImpactAttack(int frame) => frame == _impactAttackFrame && Card.Attack != AttackKind.None;

    /// <summary>Called when the unit has just struck its target or fired its bullets.</summary>
    internal void OnAttackImpact()
    {
        _fight.Events.AttackImpacted(this);
        AttackImpacted?.Invoke();
    }

    /// <param name="aliveSubunits">Number of figures that attack; 0 or less means all that are alive.</param>
    internal int GetDamage(int aliveSubunits)
    {
        var figures = aliveSubunits > 0 ? aliveSubunits : AliveSubunits;
        var damage = Card.SubunitsNumber < 2
            ? _cachedParams.Damage
            : figures * _cachedParams.Damage / (float)Card.SubunitsNumber;
        foreach (var modifier in BuffHolder.DamageModifiers)
        {
            if (modifier.Active)
            {
                damage *= modifier.GetDamageModifier();
            }
        }

        return Rounding.Floor(damage);
    }

    internal int GetCastleDamage(int aliveSubunits)
    {
        float damage = GetDamage(aliveSubunits);
        foreach (var modifier in BuffHolder.CastleDamageModifiers)
        {
            if (modifier.Active)
            {
                damage *= modifier.GetCastleDamageModifier();
            }
        }

        return Rounding.Floor(damage);
    }

    internal void OnAttackEnemy(BattleUnit? enemy)
    {
        _sameVictimAttacksCount = ReferenceEquals(enemy, _lastVictim) ? _sameVictimAttacksCount + 1 : 1;
        _lastVictim = enemy;
        AttackedEnemy?.Invoke();
    }

    /// <summary>
    /// Returns how many times in a row the unit has hit this enemy, not only with attacks. Null stands for a castle.
    /// </summary>
    internal int GetAttackNumber(BattleUnit? enemy) =>
        ReferenceEquals(enemy, _lastVictim) ? _sameVictimAttacksCount : 0;

    internal BulletDef? GetBullet() =>
        OverrideBullet.GetValue(Card.Attack == AttackKind.Bullet ? Card.Bullet : null);

    /// <summary>
    /// Makes the next bullet land where the target is when the bullet is fired. A dead target is ignored.
    /// </summary>
    internal void AimNextBulletAt(BattleUnit target) => _nextBulletDestinationTarget = target;

    internal void AimNextBulletAt(float y) => _nextBulletDestinationY = y;

    /// <summary>
    /// Returns where the next bullet should land, or null. The place is then forgotten, because it is meant for one
    /// bullet.
    /// </summary>
    internal float? TakeNextBulletDestinationY()
    {
        if (_nextBulletDestinationY is { } y)
        {
            _nextBulletDestinationY = null;
            return y;
        }

        var target = _nextBulletDestinationTarget;
        _nextBulletDestinationTarget = null;
        return target is { Hp: > 0 } ? target.LogicPosition.Y : null;
    }

    private static int Share(int hp, int full, int oldFull)
    {
        var product = (long)hp * full;
        var quotient = product / oldFull;
        return (int)(product % oldFull != 0 && (product < 0) != (oldFull < 0) ? quotient - 1 : quotient);
    }

    private float PlayAttackAnimation(int limitFrames)
    {
        var name = AttackAnimation.GetValue(UnitAnimationNames.Attack)!;
        SafeView?.PlayOnce(name, limitFrames, AnimationPurpose.Attack);
        var limit = limitFrames <= 0 ? float.MaxValue : limitFrames * LogicFrames.Length;
        return MathF.Min(Card.Animations[name], limit);
    }
}
