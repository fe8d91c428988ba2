using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds content with which the game would hang, crash or be unfair, although every single field is valid. Declarations
/// of records can't express such rules. Each file in this folder checks one part of the content.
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
        UseRules.Check,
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
