using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// What no declaration can express: data that is valid, field by field, and yet would make the game hang, crash or play
/// unfairly. Each file of this folder looks at one part of the content.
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
    ];

    public static void Check(Storage storage, ContentSource source, Problems problems)
    {
        foreach (var check in All)
        {
            check(storage, new RuleReport(source, problems));
        }

        EconomyRules.Check(source, problems);
        RewardRules.Check(source, problems);
    }
}

/// <summary>Notes a broken rule at the place of the record that breaks it.</summary>
public sealed class RuleReport(ContentSource source, Problems problems)
{
    /// <summary>Whether somebody has written the template. Rules about what must be there ask this first.</summary>
    public bool IsAuthored(string template) => source[template].Root != null;

    public void That(bool holds, string template, int id, string otherwise)
    {
        if (!holds && source[template].Find(id) is { } place)
        {
            problems.Add(place, otherwise);
        }
    }
}
