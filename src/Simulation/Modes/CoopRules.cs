using Kesh.Content;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Modes;

/// <summary>
/// Rules of co-op battles, which have their own table of rounds. Partners share a castle and place their cards in turn.
/// </summary>
public sealed class CoopRules(Storage storage, FightRulesConf conf) : FightRules(storage, conf)
{
    public override FightMode FightMode => FightMode.Coop;

    public override int BattleShopLimit => Settings.CoopBattleShopLimit;

    public override int SameUnitsLimit => int.Max(1, Settings.SameUnitsLimit / 2);

    protected override (float Timer, float Factor, float FinalTimer, float FinalFactor) Boosts => (
        Settings.CoopBoostTimer, Settings.CoopBoostFactor, Settings.CoopFinalBoostTimer, Settings.CoopFinalBoostFactor);

    protected override AbortRules AbortTimers =>
        new(Settings.CoopAbortWaitForDamageTimer, Settings.CoopAbortNoUnitsTimer);

    protected override string? BotName => null;

    protected override bool HasBotRewards => false;

    public override int GetStartRoundSummons(int round, in BattleSeat player) => GetPlayerStartRoundSummons(round, player);

    /// <summary>Returns the maximum length of one partner's turn, in seconds.</summary>
    public override float GetPrepareDuration(int round) => 2f * GetPickDuration(round);

    public override float GetLongestPreparation(int round) => 2f * GetPrepareDuration(round);

    public override float GetUiPrepareDuration(int round) => GetPrepareDuration(round) - GetEndRoundPopupDuration(round);

    /// <summary>
    /// Returns the full hit points of the castle that partners share. Unlike in duels, neither leagues nor tutorials
    /// change them.
    /// </summary>
    public override int GetCastleHp(int round, bool isOpponent, IReadOnlyList<BattleSeat> players) => Rounding.Floor(
        Row(Settings.TeamModeRounds, round).RoundMod
        * players.Sum(player => Storage.CastleHPForLevel(player.CastleLevel)));

    public override List<SpecialCells.ConfStruct.PointInfo> GetDisableCells(SpecialCells cell) =>
        cell.Conf.DisableCells2x2;

    protected override RoundRules GetRound(int round)
    {
        var row = Row(Settings.TeamModeRounds, round);
        return new(row.StartSummons, row.WinSummons, row.DefeatSummons, row.PreparationTimer, row.FightTimer);
    }
}
