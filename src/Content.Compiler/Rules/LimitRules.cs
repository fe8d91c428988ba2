using Kesh.Content.Economy;
using Kesh.Content.Records;
using static Kesh.Content.Economy.Bonus;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds rewards that players lose because they have reached their limit for a currency, such as the keys of one day.
/// The limits are meant for what battles pay, so those rewards aren't checked.
/// </summary>
internal static class LimitRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        var fromBattles = RewardRules.PartsOf(FindBattlePay(storage));

        // Report each reward only once, even if many records give it.
        var reported = new HashSet<object>();
        foreach (var (place, reward) in FindOtherRewards(storage))
        {
            foreach (var part in RewardRules.PartsOf([reward]).Where(IsLimited).Where(reported.Add))
            {
                var mend = part is Money ? "write it in \"bonus\" instead of \"money\", with \"choice\": \"money\" and \"ignoreCap\": true"
                    : fromBattles.Contains(part) ? "give it a copy with \"ignoreCap\": true, because battles pay with this one, too"
                    : "write \"ignoreCap\": true";
                report.That(false, part, $"Players who have reached their limit would get none of this from {report.Records.NameOf(place)}: {mend}");
            }
        }
    }

    private static bool IsLimited(object part) => part switch
    {
        BonusMoney { IgnoreCap: false } money => IsLimited(money.MoneyType),
        Money money => IsLimited(money.Data.MoneyType),
        _ => false,
    };

    private static bool IsLimited(MoneyType? currency) =>
        currency?.Behaviour is MoneyType.Regenerative or MoneyType.DailyLimitStruct or MoneyType.Statical { CapSkill: not null };

    private static IEnumerable<object?> FindBattlePay(Storage storage) => storage.Leagues.Values
        .SelectMany(static league => new[] { league.WinReward.BonusId, league.CoopPvPRoundBonusId, league.CoopPvPWinBonusId })
        .Concat(storage.AdventureDifficultys.Values.Select(static difficulty => difficulty.BonusId));

    /// <summary>
    /// Returns everything that players get outside of battles, with the record that gives it. It includes what battles
    /// only give because the player has watched a video or used up a treasure map. Letters aren't included, because no
    /// limit applies to them.
    /// </summary>
    private static IEnumerable<(ContentEntity Place, object? Reward)> FindOtherRewards(Storage storage)
    {
        IEnumerable<IEnumerable<(ContentEntity, object?)>> all =
        [
            From(storage.Quests.Values, static quest => [quest.BonusId]),
            From(storage.BattlePassSeasons.Values, static season => season.Stages.SelectMany(static stage => new[] { stage.Bonus, stage.PremiumBonus })),
            From(storage.Adventures.Values, static adventure => adventure.Progress.Select(static step => step.Reward)),
            From(storage.AdventureTasks.Values, static task => task.Stages.SelectMany(static stage => stage.Reward)),
            From(storage.Challenges.Values, static challenge => challenge.Stages
                .SelectMany(static stage => stage.Tasks.Select(static task => task.Reward).Append(stage.Reward))),
            From(storage.Leagues.Values, static league => league.RatingRewards.Select(static reward => (object?)reward.Bonus).Append(league.EndSeasonLootbox)),
            From(storage.Communities.Values, static community => [community.BonusId]),
            From(storage.MobileBankItems.Values, static item => [item.BonusBuy, item.BonusFirstBuy]),
            From(storage.Offers.Values, static offer => [offer.BonusId, offer.TypeAsAd?.BonusId]),
            From(storage.DailyRewards.Values, static calendar => calendar.Rewards.Select(static day => day.RewardsAsLootbox?.LootboxId)),
            From(storage.Items.Values, static item => item.TypeAsTreasureMap?.Bonuses.Select(static buried => buried.BonusId) ?? []),
            From([storage.VideoSettings], static videos => videos.PvpVideoRewards.Concat<object?>(
                [videos.ChestLootbox, videos.ChestBonusLootbox, videos.WinnerChestId, videos.HelpChestId])),
        ];
        return all.SelectMany(static rewards => rewards);

        static IEnumerable<(ContentEntity, object?)> From<T>(IEnumerable<T> records, Func<T, IEnumerable<object?>> find)
            where T : ContentEntity => records.SelectMany(record => find(record).Select(reward => ((ContentEntity)record, reward)));
    }
}
