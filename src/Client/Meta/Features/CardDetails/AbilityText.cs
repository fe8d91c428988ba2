using Kesh.Content.Battle;
using Kesh.Content.Battle.Talents;
using Kesh.Core.Formulas;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>What a card can do, in words.</summary>
public static class AbilityText
{
    /// <summary>A line for each talent, with the numbers that hold at the level; empty for a card that just fights.</summary>
    public static string DescribeAbilities(this Cards card, int level, FormulaManager formulas)
    {
        var vars = StatVarCreator.CreateVars(card, level);
        return string.Join('\n', card.Talents.OfType<CardTalents>().Select(talent => Describe(talent, vars, formulas)).Where(static text => text != ""));
    }

    /// <summary>What helps to decide about the card. Who can do nothing special has his story there.</summary>
    public static string DescribeUse(this Cards card, int level, FormulaManager formulas) =>
        card.DescribeAbilities(level, formulas) is { Length: > 0 } abilities ? abilities : card.Description;

    private static string Describe(CardTalents talent, Dictionary<string, object> vars, FormulaManager formulas)
    {
        var text = talent.Description;
        foreach (var item in talent.Formuls)
        {
            text = text.Replace($"{{{item.Name}}}", $"{(int)formulas.CalcAsFloat(item.Formula, vars)}", StringComparison.Ordinal);
        }

        return text;
    }
}
