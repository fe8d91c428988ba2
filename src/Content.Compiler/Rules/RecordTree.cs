using System.Collections;
using System.Reflection;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Rules;

/// <summary>A record with all records nested in it, at any depth.</summary>
internal static class RecordTree
{
    public static IEnumerable<object> Of(object record)
    {
        yield return record;
        foreach (var field in record.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public))
        {
            var nested = field.GetValue(record) switch
            {
                ContentEntity or ChoiceItem => [field.GetValue(record)!],
                IList list => list.Cast<object>().Where(item => item is ContentEntity or ChoiceItem),
                _ => [],
            };
            foreach (var inner in nested.SelectMany(Of))
            {
                yield return inner;
            }
        }
    }
}
