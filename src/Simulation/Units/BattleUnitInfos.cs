namespace Kesh.Simulation.Units;

/// <summary>A hit on a unit, or on a castle if <paramref name="Receiver"/> is null.</summary>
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

/// <summary>
/// The death of one of a unit's figures. <paramref name="Count"/> is the number of figures before this death. If all
/// figures are killed at once, only one death is reported, with a count of 1.
/// </summary>
public readonly record struct BattleSubUnitDeathInfo(int Count, BattleUnit Unit, BattleUnit? Killer);

public readonly record struct UnitChangeColInfo(BattleUnit Unit, int PrevCol);
