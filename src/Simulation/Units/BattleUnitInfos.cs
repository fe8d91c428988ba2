namespace Kesh.Simulation.Units;

/// <summary>A hit as it is published. Without a receiver a castle was hit.</summary>
public readonly record struct BattleUnitDamageInfo(
    BattleUnit? Attacker,
    BattleUnit? Receiver,
    int OriginalDamage,
    int TakenDamage,
    int HpBefore,
    int HpAfter,
    int Frame,
    int LogicCol)
{
    public override string ToString() =>
        $"#dmg# [RF {Frame % 10000:0000}] {Attacker?.Code} vs {Receiver?.Code ?? "CASTL"}, "
        + $"dmg: {TakenDamage}({OriginalDamage}), HP: {HpBefore} -> {HpAfter}";
}

public readonly record struct BattleUnitHealInfo(
    BattleUnit? Owner,
    BattleUnit Target,
    int OriginalValue,
    int TakenValue,
    int HpBefore,
    int HpAfter,
    int Frame,
    int LogicCol)
{
    public override string ToString() =>
        $"#dmg# [RF {Frame % 10000:0000}] {Target.Code}, dmg: {TakenValue}({OriginalValue}), HP: {HpBefore} -> {HpAfter}";
}

/// <summary>A figure of a unit fell. <paramref name="Count"/> figures were alive before.</summary>
public readonly record struct BattleSubUnitDeathInfo(int Count, BattleUnit Unit, BattleUnit? Killer);

public readonly record struct UnitChangeColInfo(BattleUnit Unit, int PrevCol);
