using Kesh.Content.Battle;
using Kesh.Content.Battle.Talents;
using Kesh.Core.Formulas;

namespace Kesh.Client.Meta.Features.CardDetails;

/// <summary>Describes what a card can do.</summary>
public static class AbilityText
{
    /// <summary>
    /// Describes the card's talents at a level, one in each line. Returns an empty string for a card without talents.
    /// </summary>
    public static string DescribeAbilities(this Cards card, int level, FormulaManager formulas)
    {
        var vars = StatVarCreator.CreateVars(card, level);
        return string.Join('\n', card.Talents.OfType<CardTalents>().Select(talent => Describe(talent, vars, formulas)).Where(static text => text != ""));
    }

    /// <summary>
    /// Returns a text that helps the player decide whether to use the card: what it can do, or its story if it has no
    /// abilities.
    /// </summary>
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
