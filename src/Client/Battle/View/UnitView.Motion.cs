using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <content>Movements of the figure, which leave the unit's ring and bars where they are.</content>
public sealed partial class UnitView
{
    /// <summary>Strength of a push that costs the unit hardly any health; 1 is the strongest push.</summary>
    private const float WeakestPush = 0.25f;

    /// <summary>Share of its health that a unit must lose at once to be pushed with full strength.</summary>
    private const float FullPushDamage = 0.3f;

    private UnitMotion _motion = null!;
    private bool _isFrozen;

    /// <summary>The flight of a thrown or falling unit; null if the unit is on the ground.</summary>
    private Flight? _flight;

    /// <summary>
    /// Lets the figure leap at the enemy that the unit attacks. <see cref="Strike"/> follows when the blow lands.
    /// </summary>
    public void BeginBlow()
    {
        var card = Unit!.Card;
        var delay = int.Max(1, LogicFrames.FromSeconds(card.AttackDelay)) * LogicFrames.Length;
        _motion.BeginBlow(FindEnemy(Unit), _services.Shows.Of(card.Record).Weight, delay);
    }

    public void Strike() => _motion.Strike();

    /// <summary>Pushes the figure away from an attacker. The more health the unit has lost, the further.</summary>
    /// <param name="attacker">If it is null or isn't shown, the figure is only squashed.</param>
    /// <param name="lostShare">Share of its health that the unit has lost, from 0 to 1.</param>
    public void Push(UnitView? attacker, float lostShare)
    {
        if (_isFrozen)
        {
            return;
        }

        var away = attacker == null ? Vector2.Zero : Node.LocalPosition - attacker.Node.LocalPosition;
        _motion.Push(
            away.LengthSquared() > 0f ? Vector2.Normalize(away) : Vector2.Zero,
            float.Lerp(WeakestPush, 1f, MathF.Min(1f, lostShare / FullPushDamage)));
    }

    /// <summary>
    /// Stops the unit's animations, as in a block of ice, or lets them continue. When its effects are cleared, they
    /// continue, too.
    /// </summary>
    public void Freeze(bool isFrozen)
    {
        _isFrozen = isFrozen;
        SetAnimationSpeed(_motion.Speed);
    }

    /// <summary>
    /// Lets the figure sway, or stand upright again if the angle is 0. A unit that is dying or leaving doesn't sway.
    /// </summary>
    /// <param name="degrees">How far it sways to each side.</param>
    /// <param name="seconds">Time in which it sways to both sides and back to the middle.</param>
    public void Sway(float degrees, float seconds) =>
        _motion.Sway(State == Presence.Standing ? degrees : 0f, seconds);

    /// <summary>Lets the figure make a somersault above its own place.</summary>
    public void Bounce() => _motion.Fly(_motion.Flown);

    /// <summary>Lets the figure collapse and jump up again.</summary>
    public void GetUp() => _motion.GetUp();

    /// <summary>
    /// Called after <see cref="Jump"/> if the unit flies to its new place instead of appearing there.
    /// </summary>
    /// <param name="landing">What <see cref="TakeLanding"/> returns when the unit has landed.</param>
    public void Throw(MomentShow? landing) => _flight = new Flight(landing, HasBegun: false);

    /// <summary>
    /// Returns once what to show when a thrown or falling unit has landed. Returns null before that, or if there is
    /// nothing to show.
    /// </summary>
    public MomentShow? TakeLanding()
    {
        if (_flight is not { HasBegun: true } flight || _motion.IsInAir)
        {
            return null;
        }

        _flight = null;
        return flight.Landing;
    }

    /// <summary>Returns the direction of the enemy that the unit attacks, as the viewer sees it.</summary>
    private Vector2 FindEnemy(BattleUnit unit)
    {
        if (unit.AttackTarget?.View is UnitView enemy && enemy.Node.LocalPosition != Node.LocalPosition)
        {
            return Vector2.Normalize(enemy.Node.LocalPosition - Node.LocalPosition);
        }

        return new Vector2(0f, unit.LogicDirection.Y > 0f != _services.Battleground.IsInverted ? 1f : -1f);
    }

    private void AdvanceMotion(float seconds) => _motion.Advance(seconds, Height);

    private void ResetMotion()
    {
        _isFrozen = false;
        _flight = null;
        _motion.Reset();
    }

    /// <param name="Landing">What to show when the unit has landed; null shows nothing.</param>
    /// <param name="HasBegun">Whether the figure has taken off. It does so in the next displayed frame.</param>
    private readonly record struct Flight(MomentShow? Landing, bool HasBegun);
}
