/*
 * Calculates the formulas of talents, card stats and cards' additional stats with example values,
 * and reports those that fail or read a path without a value. Check hands each formula to its
 * local function CheckFormula, which wraps the storage in a new Paths that passes lookups on and
 * notes those that find nothing. For talents, the formulas and the places in the description must
 * also match by name, and results must be whole.
 */
using Kesh.Content.Compiler.Packing;
using Kesh.Core.Formulas;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Checks that formulas can be calculated and that all paths in them exist.</summary>
internal static class FormulaRules
{
    /// <summary>The variables that the card's window provides, with example values.</summary>
    private static readonly Dictionary<string, object> Variables = new()
    {
        ["level"] = 1, ["hp"] = 100, ["damage"] = 10, ["attack_speed"] = 1f, ["speed"] = "", ["range"] = "", ["squad_count"] = 1,
    };

    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var talent in storage.CardTalents.Values)
        {
            var missing = TextPlaces.Of(talent.Description).Except(talent.Formuls.Select(static item => item.Name)).ToHashSet();
            report.That(missing.Count == 0, talent, $"\"formuls\" must fill the places of the description; missing: {TextPlaces.Describe(missing)}");
            foreach (var item in talent.Formuls)
            {
                report.That(talent.Description.Contains($"{{{item.Name}}}"), item,
                    $"The description has no place {{{item.Name}}} for the formula of that name");
                var value = CheckFormula(item.Formula, item);
                // Null, as after a failed calculation, passes, since CheckFormula has reported the
                // failure. A result of 2.5 leaves 0.5 and is reported.
                report.That(value is null || Convert.ToSingle(value) % 1 == 0, item,
                    $"The formula \"{item.Formula}\" gives {value}, but descriptions show whole numbers only");
            }
        }

        foreach (var stat in storage.CardStats.Values)
        {
            CheckFormula(stat.Formula, stat);
        }

        foreach (var card in storage.Cards.Values)
        {
            card.AdditionalStats.ForEach(stat => CheckFormula(stat.Data.Formula, stat));
        }

        object? CheckFormula(string formula, object record)
        {
            var paths = new Paths(storage);
            object? value = null;
            var formulas = new FormulaManager();
            formulas.SetStorage(paths);
            try
            {
                value = formulas.Calc(formula, Variables);
            }
            catch (Exception error) when (error is FormatException or InvalidCastException)
            {
                report.That(false, record, $"The formula \"{formula}\" can't be calculated: {error.Message}");
            }

            // This comes after the catch, so paths noted before a calculation failed are reported
            // too.
            paths.Missing.ForEach(path => report.That(false, record, $"In the formula \"{formula}\", {path} leads to nothing"));
            return value;
        }
    }

    private sealed class Paths(Storage storage) : IValueSource
    {
        public List<string> Missing { get; } = [];

        public object? ValueByPath(string path, object? defaultValue)
        {
            // Asks with null instead of defaultValue, because a default would hide that the path
            // is missing. The caller still gets its default below, so the calculation can go on.
            var value = storage.ValueByPath(path, null);
            if (value is null)
            {
                Missing.Add(path);
            }

            return value ?? defaultValue;
        }
    }
}
