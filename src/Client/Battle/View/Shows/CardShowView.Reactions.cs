using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;
using TriggersE = Kesh.Content.Battle.Talents.CardTalents.ConfStruct.TriggersE;

namespace Kesh.Client.Battle.View.Shows;

/// <content>Reactions to the blows and talents of other units: units bounce off, sway, or lose buffs.</content>
public sealed partial class CardShowView
{
    /// <summary>
    /// Called when a unit has been hit. A running attacker bounces off if the unit resists its talent for such blows.
    /// </summary>
    public void UnitDamaged(in BattleUnitDamageInfo info)
    {
        if (info is { Attacker: { IsRunning: true } attacker, Receiver: { } receiver }
            && Shows.Of(attacker.Card.Record).Bounce is { } bounce && Resists(receiver, attacker))
        {
            (attacker.View as UnitView)?.Bounce();
            Show(bounce, attacker, receiver);
        }
    }

    private static bool Resists(BattleUnit unit, BattleUnit attacker)
    {
        foreach (var talent in attacker.Card.Talents)
        {
            if (talent.Trigger == TriggersE.DamageEnemyOnRun && talent.Spares(unit.Card))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>
    /// Shows which targets lose buffs because of the talent. This has to happen before they get the talent's buffs,
    /// because afterwards the lost ones are gone.
    /// </summary>
    private void ShowLosses(TalentDef talent, IReadOnlyList<BattleUnit> targets)
    {
        foreach (var buff in talent.TargetBuffs)
        {
            if (Shows.Buffs.GetValueOrDefault(buff.Id)?.Loss is not { } loss)
            {
                continue;
            }

            for (var i = 0; i < targets.Count; i++)
            {
                if (HasBuff(targets[i], buff.RemovedGroup))
                {
                    Show(loss, targets[i], targets[i]);
                }
            }
        }
    }

    private static bool HasBuff(BattleUnit unit, int group)
    {
        var buffs = unit.BuffHolder.Buffs;
        for (var i = 0; i < buffs.Count; i++)
        {
            if (buffs[i].Card.Groups.AsSpan().Contains(group))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Lets the unit sway as the latest of its buffs says, or stand still if one freezes it.</summary>
    private void Sway(BattleUnit unit)
    {
        var (degrees, seconds) = (0f, 0f);
        var buffs = unit.BuffHolder.Buffs;
        for (var i = 0; i < buffs.Count; i++)
        {
            var show = Shows.Buffs.GetValueOrDefault(buffs[i].Card.Id);
            if (show is { Freezes: true })
            {
                degrees = 0f;
                break;
            }

            (degrees, seconds) = show is { Sway: > 0f } ? (show.Sway, show.SwaySeconds) : (degrees, seconds);
        }

        (unit.View as UnitView)?.Sway(degrees, seconds);
    }
}
