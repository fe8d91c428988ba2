using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Units;

/// <summary>Its values in the fight: when it strikes, what it deals, what it takes.</summary>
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

    /// <summary>Values from card, level and neighbours.</summary>
    public ParamValues BaseParams { get; }

    public int Hp { get; private set; }

    public int FullHp => _cachedParams.Hp;

    public int AliveSubunits { get; private set; }

    /// <summary>Who brought it to its end.</summary>
    public BattleUnit? Killer { get; private set; }

    /// <summary>Whom it attacks; none while it attacks the castle.</summary>
    public BattleUnit? AttackTarget { get; internal set; }

    /// <summary>The last frame of the running attack's animation.</summary>
    internal int LastAttackFrame { get; private set; }

    /// <summary>Counts its bullets, to take the card's offsets in turn.</summary>
    internal int BulletOffsetCounter { get; set; }

    internal OverrideContainer<string> AttackAnimation { get; } = new();

    internal OverrideContainer<BulletDef> OverrideBullet { get; } = new();

    /// <summary>It has hit an enemy, or a castle (none).</summary>
    internal event Action? AttackedEnemy;

    internal event Action? AttackImpacted;

    /// <summary>It was hit: by whom, how hard before its own modifiers, and how.</summary>
    internal event Action<BattleUnit?, int, DamageKind>? DamageTaken;

    internal void SetAliveSubunits(int value) => AliveSubunits = value;

    /// <summary>Base values and what its buffs add. Hit points keep their share of the maximum.</summary>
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
        if (View is { } view)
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

    /// <summary>Tells everyone that an attack has just had its effect.</summary>
    internal void OnAttackImpact()
    {
        _fight.Events.AttackImpacted(this);
        AttackImpacted?.Invoke();
    }

    /// <param name="aliveSubunits">How many figures strike; 0 or less: those that are alive.</param>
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

    /// <summary>Takes a hit. The result may exceed the hit points that were left.</summary>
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
        Hp = int.Max(0, Hp - taken);
        if (Hp <= 0)
        {
            Killer = owner;
        }

        View?.PlayDamageEffect();
        View?.SetHp(Hp);
        _fight.OnUnitDamage(new(owner, this, damage, taken, before, Hp, frame, ColumnOf(owner)));
        DamageTaken?.Invoke(owner, damage, kind);
        return taken;
    }

    /// <summary>Takes all hit points, whatever protects the unit.</summary>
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
        View?.PlayDamageEffect();
        View?.SetHp(0);
        _fight.OnUnitDamage(new(owner, this, before, before, before, 0, frame, ColumnOf(owner)));
        DamageTaken?.Invoke(owner, before, DamageKind.Direct);
        return before;
    }

    internal void SilentKill() => Hp = 0;

    /// <summary>Also raises a unit that has no hit points left.</summary>
    internal void Heal(BattleUnit? owner, int value)
    {
        var before = Hp;
        Hp = int.Min(_cachedParams.Hp, before + value);
        _fight.Events.UnitHealed(
            new(owner, this, value, Hp - before, before, Hp, _fight.Frame, ColumnOf(owner)));
        View?.SetHp(Hp);
    }

    internal void OnAttackEnemy(BattleUnit? enemy)
    {
        _sameVictimAttacksCount = ReferenceEquals(enemy, _lastVictim) ? _sameVictimAttacksCount + 1 : 1;
        _lastVictim = enemy;
        AttackedEnemy?.Invoke();
    }

    /// <summary>How many hits in a row that enemy has taken from this unit.</summary>
    internal int GetAttackNumber(BattleUnit? enemy) =>
        ReferenceEquals(enemy, _lastVictim) ? _sameVictimAttacksCount : 0;

    internal BulletDef? GetBullet() =>
        OverrideBullet.GetValue(Card.Attack == AttackKind.Bullet ? Card.Bullet : null);

    /// <summary>The next bullet lands where this unit stands when it is fired.</summary>
    internal void AimNextBulletAt(BattleUnit target) => _nextBulletDestinationTarget = target;

    internal void AimNextBulletAt(float y) => _nextBulletDestinationY = y;

    /// <summary>Where the next bullet shall land, asked once a bullet: only the first one after aiming lands there.</summary>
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

    /// <summary>A switch for trying things out keeps Blue's units whole.</summary>
    private bool IsSpared => _fight.Input.SpareBlueUnits && Team == Team.Blue;

    private int ColumnOf(BattleUnit? owner) => (owner ?? this).LogicCoords.Col;

    private static int Share(int hp, int full, int oldFull)
    {
        var product = (long)hp * full;
        var quotient = product / oldFull;
        return (int)(product % oldFull != 0 && (product < 0) != (oldFull < 0) ? quotient - 1 : quotient);
    }

    private float PlayAttackAnimation(int limitFrames)
    {
        var name = AttackAnimation.GetValue(UnitAnimationNames.Attack)!;
        View?.PlayOnce(name, limitFrames, AnimationPurpose.Attack);
        var limit = limitFrames <= 0 ? float.MaxValue : limitFrames * LogicFrames.Length;
        return MathF.Min(Card.Animations[name], limit);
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

    /// <summary>A hit ends where a figure falls: the rest of the damage is lost with it.</summary>
    private int LoseSubunit(BattleUnit? owner, int taken)
    {
        var threshold = Rounding.Floor(_cachedParams.Hp * (AliveSubunits - 1) / (float)Card.SubunitsNumber);
        if (Hp - taken <= threshold)
        {
            AliveSubunits--;
            View?.LoadSubunitAnimations(AliveSubunits);
            _fight.OnSubUnitDeath(new(AliveSubunits + 1, this, owner));
        }

        return Hp - int.Max(threshold, Hp - taken);
    }
}
