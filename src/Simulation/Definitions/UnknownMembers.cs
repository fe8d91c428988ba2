using System.Collections;
using System.Reflection;
using Kesh.Content.Records;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// Finds enum values that aren't defined. Loading content accepts any number as a value of an enum, but fights expect a
/// defined one.
/// </summary>
internal static class UnknownMembers
{
    /// <summary>
    /// Returns the first undefined value in a record or in what belongs to it, for example "CheckType 77"; null if all
    /// values are defined.
    /// </summary>
    public static string? Find(object? record)
    {
        if (record is not (ContentEntity or ChoiceItem))
        {
            return null;
        }

        foreach (var field in record.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public))
        {
            var value = field.GetValue(record);
            var fault = value switch
            {
                Enum member => IsKnown(member) ? null : $"{field.Name} {member}",
                IList list => list.Cast<object?>().Select(Find).FirstOrDefault(found => found is not null),
                _ => Find(value),
            };
            if (fault is not null)
            {
                return fault;
            }
        }

        return null;
    }

    private static bool IsKnown(Enum member) =>
        Enum.IsDefined(member.GetType(), member) || member.GetType().IsDefined(typeof(FlagsAttribute));
}
