using System.Collections;
using System.Globalization;
using System.Reflection;
using Kesh.Core.Formulas;

namespace Kesh.Content;

/// <content>
/// Lookups by a path such as "cards.12.hp": the template, the id and then the members. Only the members can be in any
/// letter case.
/// </content>
public sealed partial class Storage : IValueSource
{
    private const BindingFlags Members = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic;

    private readonly Dictionary<(Type Type, string Name), MemberInfo?> _members = [];

    /// <summary>
    /// Returns a record as it is and any other value as a float. If there is nothing at the path, or nothing that can
    /// be converted, it returns the default.
    /// </summary>
    public object? ValueByPath(string path, object? defaultValue)
    {
        try
        {
            switch (GetValue(path))
            {
                case ContentEntity record:
                    return record;
                case { } value:
                    return Convert.ToSingle(value, CultureInfo.InvariantCulture);
                default:
                    LogDebug($"#storage# Value not found at path: {path}");
                    break;
            }
        }
        catch (Exception error)
        {
            LogDebug($"#storage# {error}");
        }

        return defaultValue is null ? null : Convert.ToSingle(defaultValue, CultureInfo.InvariantCulture);
    }

    public int IntValueByPath(string path, int defaultValue = 0)
    {
        try
        {
            if (GetValue(path) is { } value)
            {
                return Convert.ToInt32(value, CultureInfo.InvariantCulture);
            }

            LogDebug($"#storage# Value not found at path: {path}");
        }
        catch (Exception error)
        {
            LogDebug($"#storage# {error}");
        }

        return defaultValue;
    }

    /// <summary>
    /// Returns the value at the path; null if it isn't found. Throws if the id isn't a number, if the template has no
    /// records by id or if a list index is out of range.
    /// </summary>
    public object? GetValue(string path)
    {
        var parts = path.Split('.');
        if (parts.Length < 2)
        {
            return null;
        }

        if (FindTemplate(parts[0]) is not { } template)
        {
            LogDebug($"#storage# Dictionary {parts[0]} not found at {path}");
            return null;
        }

        if (template.Slot(this) is null)
        {
            LogDebug($"#storage# Try init dictionary {parts[0]} at {path}");
            LoadMissing(parts[0]);
            if (template.Slot(this) is null)
            {
                LogDebug($"#storage# Dictionary {parts[0]} not initialized at {path}");
                return null;
            }
        }

        var id = int.Parse(parts[1], CultureInfo.InvariantCulture);
        var find = template.Find ?? throw new InvalidOperationException($"{parts[0]} holds settings, not records by id");
        object? value = find(this, id);
        if (value is null)
        {
            LogDebug($"#storage# Entry #{parts[1]} not found into dictionary {parts[0]} at {path}");
            return null;
        }

        for (var i = 2; i < parts.Length; i++)
        {
            value = GetPropertyValue(value, parts[i]);
            if (value is null)
            {
                LogDebug($"#storage# Key [{parts[i]}] not found at {string.Join('.', parts[..i])}");
                return null;
            }
        }

        return value;
    }

    /// <summary>
    /// Returns a field or property of an object by its name, in any letter case. "buffs:2" is the third element of the
    /// list. This only works for fields: for a property, the index is ignored.
    /// </summary>
    public object? GetPropertyValue(object source, string name)
    {
        var split = name.Split(':');
        switch (FindMember(source.GetType(), split[0]))
        {
            case FieldInfo field:
                var value = field.GetValue(source);
                return split.Length > 1 && value is IList list
                    ? list[int.TryParse(split[1], CultureInfo.InvariantCulture, out var index) ? index : 0]
                    : value;
            case PropertyInfo property:
                return property.GetValue(source);
            default:
                return null;
        }
    }

    private MemberInfo? FindMember(Type type, string name)
    {
        if (!_members.TryGetValue((type, name), out var member))
        {
            member = type.GetFields(Members).FirstOrDefault(HasName)
                ?? (MemberInfo?)type.GetProperties(BindingFlags.Instance | BindingFlags.Public).FirstOrDefault(HasName);
            _members[(type, name)] = member;
        }

        return member;

        bool HasName(MemberInfo candidate) => candidate.Name.Equals(name, StringComparison.OrdinalIgnoreCase);
    }
}
