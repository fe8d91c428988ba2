using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Seasons;

/// <summary>
/// Ends a season's battle pass. The player's points, premium part and list of taken rewards are reset for the next
/// season.
/// </summary>
internal static class SeasonPass
{
    /// <summary>
    /// Key for the gold that the player can still collect for past battle passes. It is listed by season, the latest
    /// last.
    /// </summary>
    public const string Leftovers = "battlePassLastSeasonReward";

    public static readonly string[] Parts = ["skills", "battlePassRewardCollected", PlayedSeason.Time, Leftovers];

    /// <summary>Gold for each reward that the player reached but didn't take.</summary>
    public const int GoldForLeftover = 50;

    public static void End(Player player, Storage storage)
    {
        KeepLeftovers(player, storage);
        player.SetSkill(Skill.BattlePassScores, 0);
        player.SetSkill(Skill.BattlePassPremium, 0);
        player.State["battlePassRewardCollected"] = new Amf { ["free"] = Amf.NewArray(), ["premium"] = Amf.NewArray() };
    }

    private static void KeepLeftovers(Player player, Storage storage)
    {
        var start = player.State.GetLong(PlayedSeason.Time);
        var season = storage.SeasonSettings.GetBattlePassSeason(DateTimeOffset.FromUnixTimeSeconds(start).UtcDateTime);
        var reached = season?.Stages.FindAll(stage => stage.Points <= player.GetSkill(Skill.BattlePassScores)) ?? [];
        var collected = player.Map("battlePassRewardCollected");
        var left = reached.Count(stage => stage.Bonus != null && !IsCollected("free", stage.Points))
            + (player.HasPremium ? reached.Count(stage => stage.PremiumBonus != null && !IsCollected("premium", stage.Points)) : 0);
        var money = (left * GoldForLeftover) + GetBonusLevelMoney(season, player.GetSkill(Skill.BattlePassScores));
        if (money > 0)
        {
            player.Map(Leftovers)[$"{start}"] = new Amf { ["money"] = money };
        }

        bool IsCollected(string row, int points) => collected.ContainsKey(row) && collected[row].ContainsKey($"{points}");
    }

    /// <summary>
    /// Returns the gold for complete levels after the last stage. Players get it with and without the premium part.
    /// </summary>
    private static int GetBonusLevelMoney(BattlePassSeason? season, int points) => season is { Stages: [.., var last], BonusLevelPoints: > 0 }
        ? Math.Max(0, points - last.Points) / season.BonusLevelPoints * season.BonusLevelReward.Data.Money
        : 0;
}
