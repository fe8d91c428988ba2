using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Notes a broken rule at the place of the record that breaks it.</summary>
internal sealed class RuleReport(RecordTree records, ContentSource source, Problems problems)
{
    public RecordTree Records => records;

    /// <summary>Whether somebody has written the template. Rules about what must be there ask this first.</summary>
    public bool IsAuthored(string template) => source[template].Root != null;

    /// <summary>Whether another record leads to the one with this id.</summary>
    public bool IsNamed(string template, int id) => source[template].IsNamed(id);

    /// <summary>The record may be a nested one, down to an element of a list.</summary>
    public void That(bool holds, object record, string otherwise)
    {
        if (!holds && records.PlaceOf(record) is { } place)
        {
            problems.Add(place, otherwise);
        }
    }

    /// <summary>For what no record breaks, but the template as a whole.</summary>
    public void ThatFile(bool holds, string template, string otherwise)
    {
        if (!holds && source[template].Root is { } root)
        {
            problems.Add(root, otherwise);
        }
    }
}
