using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// Time limits after which a fight that makes no progress is aborted, in seconds. A limit of 0 never aborts a fight.
/// </summary>
/// <param name="WaitForDamageTimer">
/// Maximum time without a hit on a castle. It is measured only after the fight's speed has been boosted.
/// </param>
/// <param name="NoUnitsTimer">
/// Maximum time without any unit that can attack. Mobs, buildings and devices don't count.
/// </param>
public sealed record AbortRules(float WaitForDamageTimer, float NoUnitsTimer);

/// <summary>
/// Detects fights that make no progress. It measures time as the player sees it, so a frame counts as less time while
/// the fight runs faster.
/// </summary>
internal sealed class AbortWatch
{
    /// <summary>Time after a hit during which the castles still count as under attack, in seconds.</summary>
    private const float DamagePause = 0.5f;
    private const float Idle = -1f;

    private readonly FightState _fight;
    private float _noDangerousUnitsTimer = Idle;
    private float _noDamageToCastleTimer = Idle;
    private float _sinceCastleDamaged;

    public AbortWatch(FightState fight)
    {
        _fight = fight;
        _fight.CastleDamaged += _ => _sinceCastleDamaged = 0f;
    }

    public void Tick()
    {
        if (_fight.Input.Abort is not { } rules)
        {
            return;
        }

        var seconds = LogicFrames.Length / _fight.Input.Speed.GetFactor(_fight.Frame);
        _sinceCastleDamaged += seconds;
        Count(
            ref _noDangerousUnitsTimer,
            !HasDangerousUnits(),
            rules.NoUnitsTimer,
            seconds,
            AbortReason.NoDangerousUnits);
        if (_fight.Input.Speed.IsBoosted(_fight.Frame))
        {
            Count(
                ref _noDamageToCastleTimer,
                _sinceCastleDamaged > DamagePause,
                rules.WaitForDamageTimer,
                seconds,
                AbortReason.NoDamageToCastles);
        }
    }

    private void Count(ref float timer, bool isStuck, float limit, float seconds, AbortReason reason)
    {
        if (!isStuck)
        {
            timer = Idle;
        }
        else if (timer <= 0f)
        {
            timer = limit;
        }
        else
        {
            timer -= seconds;
            if (timer <= 0f)
            {
                _fight.Events.Log(FightLogLevel.Info, reason == AbortReason.NoDangerousUnits
                    ? "#logic# Abort battle round by [No Dangerous Units]"
                    : "#logic# Abort battle round by [No Damage To Castles]");
                _fight.AbortReason ??= reason;
                _fight.Events.AbortRequested(reason);
            }
        }
    }

    private bool HasDangerousUnits()
    {
        foreach (var unit in _fight.Units)
        {
            if (unit.Team != Team.Mob
                && unit.Card.Attack != AttackKind.None
                && unit.Card.Type is not (CardType.Building or CardType.Device))
            {
                return true;
            }
        }

        return false;
    }
}
