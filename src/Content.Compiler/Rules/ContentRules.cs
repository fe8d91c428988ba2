using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds mistakes that the checks of single fields miss. They could make the game hang, crash or be unfair, for
/// example. The other rules classes in this folder each check one part of the content.
/// </summary>
public static class ContentRules
{
    private static readonly Action<Storage, RuleReport>[] All =
    [
        CardRules.Check,
        TalentRules.Check,
        BattleRules.Check,
        NameRules.Check,
        FormulaRules.Check,
        LeagueRules.Check,
        ConditionRules.Check,
        QuestRules.Check,
        EconomyRules.Check,
        ShopRules.Check,
        PriceRules.Check,
        RewardRules.Check,
        LimitRules.Check,
        PictureRules.Check,
        UseRules.Check,
        TextRules.Check,
    ];

    public static void Check(Storage storage, ContentSource source, Problems problems)
    {
        var report = new RuleReport(new RecordTree(storage, source), source, problems);
        foreach (var check in All)
        {
            check(storage, report);
        }
    }
}
