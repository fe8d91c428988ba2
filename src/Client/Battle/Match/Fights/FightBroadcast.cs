/*
 * Passes what happens in the fight on the screen on to the rest of the client, as events on the
 * bus or as lines in the unit log. BattleController hands the same instance to each fight that it
 * places, while the copies that it calculates in FightTo get no listener and so report nothing.
 * Only hits on a castle also change state here, namely the hit points in PlayerManager.
 */
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>Reports what happens in a fight to the event bus, and updates the castles' hit points.</summary>
public sealed class FightBroadcast(PlayerManager playerManager, Teams teams, UnitLog log) : IFightEvents
{
    public void RoundFightStarted() => Streams.Raise(SyncEvent.RoundFightStarted);

    public void UnitSpawned(BattleUnit unit)
    {
        log.Write(unit, "comes to the field");
        Streams.Raise(SyncEvent.BattleUnitSpawn, unit);
    }

    public void UnitDamaged(in BattleUnitDamageInfo info)
    {
        // A hit with an attacker but no receiver has struck a castle. For a Blue player, a Red
        // unit or a mob gives false == false, so their own castle changes; for a Red player, the
        // same attacker changes the opponent's.
        if (info is { Receiver: null, Attacker: { } attacker })
        {
            // Blue's units hit Red's castle. Red's units and mobs hit Blue's castle.
            var isOwn = (attacker.Team == Team.Blue) == (teams.Self.Team == Team.Red);
            (isOwn ? playerManager.CastleHp : playerManager.OpponentCastleHp).Value = info.HpAfter;
        }

        // Raised after the update, so that subscribers already find the new hit points.
        Streams.Raise(SyncEvent.BattleUnitDamage, info);
    }

    public void UnitHealed(in BattleUnitHealInfo info) => Streams.Raise(SyncEvent.BattleUnitHeal, info);

    public void UnitDied(BattleUnit unit) => log.Write(unit, "dies");

    public void SubUnitDied(in BattleSubUnitDeathInfo info) => Streams.Raise(SyncEvent.BattleSubUnitDeath, info);

    public void UnitChangedColumn(in UnitChangeColInfo info) => Streams.Raise(SyncEvent.UnitChangeCol, info);

    public void BuffAdded(Buff buff) => Streams.Raise(SyncEvent.BattleUnitBuffAdded, new BattleUnitBuffInfo(buff));

    public void BuffRemoved(Buff buff) => Streams.Raise(SyncEvent.BattleUnitBuffRemoved, new BattleUnitBuffInfo(buff));

    public void UnitFirstAttack(BattleUnit unit) => Streams.Raise(UiEvent.TutorialUnitFirstAttack, unit.Code);

    public void AttackStarted(BattleUnit unit) => log.Write(unit, "attacks");

    public void TalentUsed(BattleUnit caster, TalentDef talent) => log.Write(caster, "uses a talent");

    public void AbortRequested(AbortReason reason) => Streams.Raise(ServerEvent.AbortBattleRound);
}
