using System.Collections;
using System.Reflection;
using Kesh.Content.Records;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// The store reads "77" as the member 77 of an enumeration, whether there is one or not. Nobody in a fight would know what
/// to do with it.
/// </summary>
internal static class UnknownMembers
{
    /// <summary>The first one in a record or in what belongs to it, as "CheckType 77".</summary>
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
