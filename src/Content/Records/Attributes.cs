namespace Kesh.Content.Records;

/// <summary>
/// Marks the record class of a template with many records by id. The number is the template's place in the store.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class DictionaryTemplateAttribute(int number, string identifier, string accessor, string caption) : Attribute
{
    public int Number => number;

    public string Identifier => identifier;

    public string Accessor => accessor;

    public string Caption => caption;
}

/// <summary>
/// Marks the record class of a template that is a single record. The store's accessor has the same name as the class.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class SettingsTemplateAttribute(int number, string identifier) : Attribute
{
    public int Number => number;

    public string Identifier => identifier;
}

/// <summary>Makes the record read "title" into <see cref="ContentEntity.Title"/>.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class TitledAttribute : Attribute;

/// <summary>
/// Marks a text for players, which must exist in every language. On a class, this is the title. Only the content
/// compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Field)]
public sealed class LocalizedAttribute : Attribute;

/// <summary>Makes a nested record read "id". Records of templates always do.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class IdentifiedAttribute : Attribute;

/// <summary>The key in the data, if it isn't the member's name with a small first letter.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class KeyAttribute(string key) : Attribute
{
    public string Key => key;
}

/// <summary>Marks a public field that isn't read from the data.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotReadAttribute : Attribute;

/// <summary>Marks a code, in which "\n" doesn't stand for a line break.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RawAttribute : Attribute;

/// <summary>
/// Marks a field that the data must contain, because the game would play wrongly with the default. Only the content
/// compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class RequiredAttribute : Attribute;

/// <summary>
/// The lowest allowed number, also for each element of a list or map. A missing number is 0, so if 0 is too low, the
/// data must contain the field. Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AtLeastAttribute(double lowest) : Attribute
{
    public double Lowest => lowest;
}

/// <summary>A limit that the number must exceed. Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AboveAttribute(double limit) : Attribute
{
    public double Limit => limit;
}

/// <summary>The highest allowed number. Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AtMostAttribute(double highest) : Attribute
{
    public double Highest => highest;
}

/// <summary>
/// Marks a probability or share, from 0 to 1 instead of in percent. Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ShareAttribute : Attribute;

/// <summary>The exact form of a date that is kept as text. Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class DateFormAttribute(string form) : Attribute
{
    public string Form => form;
}

/// <summary>
/// Marks a nested record, union or list without a key of its own. It is read from the same object as the record.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class InlineAttribute : Attribute;

/// <summary>Marks a value that is one level deeper, in the object under the field's key.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class WithinAttribute(string innerKey) : Attribute
{
    public string InnerKey => innerKey;
}

/// <summary>A class with a static method Create(string) that parses the enumeration.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ParsedByAttribute(Type parser) : Attribute
{
    public Type Parser => parser;
}

/// <summary>Marks a reference by code, and names the field of the target that holds the code.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ByCodeAttribute(string targetField) : Attribute
{
    public string TargetField => targetField;
}

/// <summary>
/// Marks ids of the target's records: a number, a list or the keys of a map. Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class IdOfAttribute<TTarget> : Attribute;

/// <summary>
/// Marks codes of the target's records, and names the target's field with the code. Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CodeOfAttribute<TTarget>(string targetField) : Attribute
{
    public string TargetField => targetField;
}

/// <summary>Marks the path of a picture, sound or other asset. Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AssetAttribute(AssetKind kind) : Attribute
{
    public AssetKind Kind => kind;
}

public enum AssetKind
{
    None,

    /// <summary>A single picture.</summary>
    Picture,

    /// <summary>The folder with the pictures of a fighter.</summary>
    Fighter,

    /// <summary>The folder with the pictures of a battlefield.</summary>
    Field,

    /// <summary>A picture with a skeleton.</summary>
    Skeleton,

    /// <summary>Something animated, such as a hit, an aura or a bullet.</summary>
    Effect,

    Sound,
    Video,

    /// <summary>A view built from UI elements.</summary>
    View,

    /// <summary>The name of an icon that is used within texts.</summary>
    Glyph,

    /// <summary>The name of an animation that fighters have.</summary>
    Animation,
}

/// <summary>
/// Marks a field that holds one of several record classes, depending on a tag. The names of the generated members start
/// with this name, or with the field's own: the enumeration ends in E, the kind in Type and the tag in Choice.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class UnionAttribute(string? name = null) : Attribute
{
    public string? Name => name;
}

/// <summary>The key of a union's tag, if it isn't "choice".</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class TagAttribute(string key) : Attribute
{
    public string Key => key;
}

/// <summary>
/// One kind of a union: its tag, and its name in the enumeration if that isn't the tag with a capital letter.
/// </summary>
[AttributeUsage(AttributeTargets.Field, AllowMultiple = true)]
public sealed class VariantAttribute<TRecord>(string tag, string? member = null) : Attribute
{
    public string Tag => tag;

    public string? Member => member;
}
