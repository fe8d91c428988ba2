using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Reports a broken rule at the place of the record in its file.</summary>
internal sealed class RuleReport(RecordTree records, ContentSource source, Problems problems)
{
    public RecordTree Records => records;

    /// <summary>Codes of the game's languages.</summary>
    public IReadOnlyList<string> Languages => source.Languages;

    /// <summary>Whether the template has a file. If it has none, a rule must not require records in it.</summary>
    public bool IsAuthored(string template) => source[template].Root != null;

    /// <summary>Whether any record refers to the one with this id. References by code don't count.</summary>
    public bool IsNamed(string template, int id) => source[template].IsNamed(id);

    /// <summary>
    /// Reports a problem unless the condition holds. The record can be nested, even an element of a list.
    /// </summary>
    public void That(bool holds, object record, string otherwise)
    {
        if (!holds && records.PlaceOf(record) is { } place)
        {
            problems.Add(place, otherwise);
        }
    }

    /// <summary>
    /// Reports a problem with a whole template, unless the condition holds or the template has no file.
    /// </summary>
    public void ThatFile(bool holds, string template, string otherwise)
    {
        if (!holds && source[template].Root is { } root)
        {
            problems.Add(root, otherwise);
        }
    }
}
