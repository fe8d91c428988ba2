using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Simulation;
using Kesh.Simulation.Buffs;
using Kesh.Simulation.Bullets;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Fights;

/// <summary>
/// Reports what happens in a fight to the display and the event bus, and updates the castles' hit points.
/// </summary>
public sealed class FightBroadcast(IFightDisplay display, PlayerManager playerManager, Teams teams, UnitLog log) : IFightEvents
{
    public IUnitView? CreateView(BattleUnit unit) => display.CreateView(unit);

    public void RoundFightStarted()
    {
        display.RoundFightStarted();
        Streams.Raise(SyncEvent.RoundFightStarted);
    }

    public void FrameRun(int frame) => display.FrameRun(frame);

    public void UnitSpawned(BattleUnit unit)
    {
        log.Write(unit, "comes to the field");
        display.UnitSpawned(unit);
        Streams.Raise(SyncEvent.BattleUnitSpawn, unit);
    }

    public void UnitDamaged(in BattleUnitDamageInfo info)
    {
        if (info is { Receiver: null, Attacker: { } attacker })
        {
            // Blue's units hit Red's castle. Red's units and mobs hit Blue's castle.
            var isOwn = (attacker.Team == Team.Blue) == (teams.Self.Team == Team.Red);
            (isOwn ? playerManager.CastleHp : playerManager.OpponentCastleHp).Value = info.HpAfter;
        }

        display.UnitDamaged(info);
        Streams.Raise(SyncEvent.BattleUnitDamage, info);
    }

    public void UnitHealed(in BattleUnitHealInfo info)
    {
        display.UnitHealed(info);
        Streams.Raise(SyncEvent.BattleUnitHeal, info);
    }

    public void UnitDied(BattleUnit unit)
    {
        log.Write(unit, "dies");
        display.UnitDied(unit);
    }

    public void SubUnitDied(in BattleSubUnitDeathInfo info)
    {
        display.SubUnitDied(info);
        Streams.Raise(SyncEvent.BattleSubUnitDeath, info);
    }

    public void UnitChangedColumn(in UnitChangeColInfo info)
    {
        display.UnitChangedColumn(info);
        Streams.Raise(SyncEvent.UnitChangeCol, info);
    }

    public void UnitJumped(BattleUnit unit, Buff by) => display.UnitJumped(unit, by);

    public void BuffAdded(Buff buff)
    {
        display.BuffAdded(buff);
        Streams.Raise(SyncEvent.BattleUnitBuffAdded, new BattleUnitBuffInfo(buff));
    }

    public void BuffRemoved(Buff buff)
    {
        display.BuffRemoved(buff);
        Streams.Raise(SyncEvent.BattleUnitBuffRemoved, new BattleUnitBuffInfo(buff));
    }

    public void BuffReacted(Buff buff, BattleUnit other) => display.BuffReacted(buff, other);

    public void UnitLeftAlone(BattleUnit unit, bool isAlone) => display.UnitLeftAlone(unit, isAlone);

    public void UnitFirstAttack(BattleUnit unit)
    {
        display.UnitFirstAttack(unit);
        Streams.Raise(UiEvent.TutorialUnitFirstAttack, unit.Code);
    }

    public void AttackStarted(BattleUnit unit)
    {
        log.Write(unit, "attacks");
        display.AttackStarted(unit);
    }

    public void AttackImpacted(BattleUnit unit) => display.AttackImpacted(unit);

    public void TalentUsed(BattleUnit caster, TalentDef talent)
    {
        log.Write(caster, "uses a talent");
        display.TalentUsed(caster, talent);
    }

    public void TalentCast(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) =>
        display.TalentCast(caster, talent, targets);

    public void TalentApplied(BattleUnit? caster, TalentDef talent, IReadOnlyList<BattleUnit> targets) =>
        display.TalentApplied(caster, talent, targets);

    public void BulletFired(BattleBullet bullet) => display.BulletFired(bullet);

    public void BulletHit(BattleBullet bullet) => display.BulletHit(bullet);

    public void BulletLanded(BattleBullet bullet) => display.BulletLanded(bullet);

    public void BulletRemoved(BattleBullet bullet) => display.BulletRemoved(bullet);

    public void UnitHitFx(BattleUnit attacker, BattleUnit victim) => display.UnitHitFx(attacker, victim);

    public void CastleHitFx(BattleUnit attacker, int logicCol) => display.CastleHitFx(attacker, logicCol);

    public void PlaceFx(in FxPaths fx, BattleUnit side, BattleUnit at) => display.PlaceFx(fx, side, at);

    public void AbortRequested(AbortReason reason)
    {
        display.AbortRequested(reason);
        Streams.Raise(ServerEvent.AbortBattleRound);
    }

    public void Log(FightLogLevel level, string line) => display.Log(level, line);
}
