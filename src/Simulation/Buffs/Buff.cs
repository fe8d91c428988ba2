using Kesh.Simulation.Buffs.Deactivations;
using Kesh.Simulation.Buffs.Effects;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation.Buffs;

/// <summary>
/// A buff on a unit. It is activated when the unit's buffs are next updated, usually at the end of the frame. Then it
/// ticks whenever its unit does, until it ends or is removed.
/// </summary>
public sealed class Buff
{
    private readonly int _depth;
    private Deactivation? _deactivation;
    private bool _isBroken;
    private bool _isCounted;

    internal Buff(FightState fight, BuffDef card, BuffContext? context, BattleUnit? caster)
    {
        Fight = fight;
        Card = card;
        Context = context;
        Caster = caster;
        if (fight.RunningBuff is { } cause)
        {
            Chain = cause.Chain ??= new();
            _depth = cause.NextDepth;
        }
    }

    public BuffDef Card { get; }

    public BuffContext? Context { get; }

    public BattleUnit? Caster { get; }

    /// <summary>The unit that has the buff. Set when the buff is applied.</summary>
    public BattleUnit Target { get; private set; } = null!;

    public int StartFrame { get; private set; }

    public bool Activated { get; private set; }

    public bool Alive { get; private set; }

    /// <summary>
    /// Whether something else removed the buff before it ended by itself, for example another buff.
    /// </summary>
    public bool IsCutShort { get; private set; }

    /// <summary>Whether the buff has been removed from its unit or couldn't be applied.</summary>
    internal bool IsReleased { get; private set; }

    /// <summary>
    /// Whether no further buffs may follow from this one, because its chain is too long or has too many buffs.
    /// </summary>
    internal bool IsEndless => NextDepth > BuffChain.MaxDepth || Chain?.Living >= BuffChain.MaxLiving;

    /// <summary>The chain to which the buff belongs; null if it isn't part of one.</summary>
    internal BuffChain? Chain { get; private set; }

    internal FightState Fight { get; }

    /// <summary>
    /// Depth in the chain for the buffs that this buff leads to. If this buff has lasted longer than a frame, they
    /// start at depth 0 again, so that a lasting buff can renew itself for ever.
    /// </summary>
    private int NextDepth => Fight.Frame - StartFrame > BuffChain.ShortestLife ? 0 : _depth + 1;

    internal EffectBase[] Effects { get; private set; } = [];

    internal int CasterLevelIndex => Context?.CasterLevelIndex ?? Caster?.LevelIndex ?? 0;

    public override string ToString() => Card.Title;

    internal void Apply(BattleUnit target)
    {
        Target = target;
        if (Chain is not null)
        {
            _isCounted = true;
            Chain.Living++;
        }

        Effects = Array.ConvertAll(Card.Effects, effect => EffectFactory.Create(effect, this));
    }

    internal void Activate(int frame)
    {
        StartFrame = frame;
        _deactivation = DeactivationFactory.Create(this);
        foreach (var effect in Effects)
        {
            effect.Activate(frame);
        }

        if (Card.HasAnimations)
        {
            Target.IdleAnimation.Add(this, Card.IdleAnimation.Name, Card.IdleAnimation.Priority);
            Target.WalkAnimation.Add(this, Card.WalkAnimation.Name, Card.WalkAnimation.Priority);
            Target.RunAnimation.Add(this, Card.RunAnimation.Name, Card.RunAnimation.Priority);
            Target.AttackAnimation.Add(this, Card.AttackAnimation.Name, Card.AttackAnimation.Priority);
        }

        ShowChange(Card.ActivateAnimation);
        // If the buff ends at once, its visual effects play for their own length.
        var seconds = Card.EndsOnActivation ? 0f : float.NaN;
        if (!Card.CasterFx.IsEmpty)
        {
            Caster?.SafeView?.AddFx(Card.CasterFx, this, seconds);
        }

        if (!Card.TargetFx.IsEmpty)
        {
            Target.SafeView?.AddFx(Card.TargetFx, this, seconds);
        }

        Activated = true;
        Alive = true;
    }

    internal void Tick(int frame)
    {
        if (!Alive)
        {
            return;
        }

        var active = false;
        foreach (var effect in Effects)
        {
            effect.Tick(frame);
            active |= effect.Active;
        }

        Alive = active && (_deactivation is null || !_deactivation.Check(frame));
    }

    /// <summary>
    /// Called when the buff's code has thrown an exception. The buff ends, and its effects undo what they can.
    /// </summary>
    internal void Break(Exception error)
    {
        Fight.Faults.SwitchOff(Card, error);
        _isBroken = true;
        Activated = true;
        Alive = false;
    }

    internal void Deactivate(bool clear)
    {
        (IsCutShort, Alive) = (Alive, false);
        foreach (var effect in Effects)
        {
            try
            {
                effect.Deactivate(clear || _isBroken);
            }
            catch (Exception error)
            {
                Fight.Faults.SwitchOff(Card, error);
            }
        }

        if (Card.HasAnimations)
        {
            Target.IdleAnimation.Remove(this);
            Target.WalkAnimation.Remove(this);
            Target.RunAnimation.Remove(this);
            Target.AttackAnimation.Remove(this);
        }

        ShowChange(Card.DeactivateAnimation);
        if (!Card.EndsOnActivation)
        {
            Caster?.SafeView?.RemoveFx(this);
            Target.SafeView?.RemoveFx(this);
        }
    }

    internal void Release()
    {
        if (!IsReleased && _isCounted)
        {
            Chain!.Living--;
        }

        IsReleased = true;
        Effects = [];
        _deactivation?.Dispose();
        _deactivation = null;
    }

    internal void AddTo(ref StateHasher hash)
    {
        hash.Add(Card.Id);
        hash.Add(StartFrame);
        hash.Add(Alive);
        hash.Add(_depth);
        foreach (var effect in Effects)
        {
            effect.AddTo(ref hash);
        }

        _deactivation?.AddTo(ref hash);
    }

    private void ShowChange(string animation)
    {
        if (animation.Length > 0)
        {
            Target.SafeView?.PlayOnce(animation, 0, AnimationPurpose.Buff);
        }
        else
        {
            Target.UpdateWalkAnimation();
        }
    }
}
