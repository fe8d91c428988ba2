using Kesh.Simulation.Definitions;
using Kesh.Simulation.Numbers;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>Seconds after which a fight that gets nowhere is given up.</summary>
/// <param name="WaitForDamageTimer">Without a hit on a castle, once the fight is boosted.</param>
/// <param name="NoUnitsTimer">Without a unit that could hurt anybody.</param>
public sealed record AbortRules(float WaitForDamageTimer, float NoUnitsTimer);

/// <summary>Notices fights that can't end by themselves. It counts the time that the frames take, boosts included.</summary>
internal sealed class AbortWatch
{
    /// <summary>Castle hits closer than this are one attack going on.</summary>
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
