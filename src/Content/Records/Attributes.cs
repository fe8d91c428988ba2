namespace Kesh.Content.Records;

/// <summary>
/// Marks a record class whose template contains many records, each with its own id. The number is the template's
/// position in <see cref="Storage.Templates"/>, counted from 1.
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
/// Marks a record class whose template is a single record. The store's accessor has the same name as the class.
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
/// Marks a text for players, which must exist in every language. On a class, it marks the title. Only the content
/// compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Field)]
public sealed class LocalizedAttribute : Attribute;

/// <summary>Makes a nested record read "id". A template's own records read it even without this attribute.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class IdentifiedAttribute : Attribute;

/// <summary>
/// Sets the key in the data. Without this attribute, the key is the member's name with a small first letter.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class KeyAttribute(string key) : Attribute
{
    public string Key => key;
}

/// <summary>Keeps a field from being read from the data.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotReadAttribute : Attribute;

/// <summary>
/// Marks a text that is read as it is. In other texts, "\n" becomes a line break. Lists and maps of texts are always
/// read as they are.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RawAttribute : Attribute;

/// <summary>
/// Marks a field that the data must contain, because the game would play wrongly with the default. Only the content
/// compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class RequiredAttribute : Attribute;

/// <summary>
/// Sets the lowest allowed number, also for each element of a list or map. A missing number is 0, so if 0 is too low,
/// the data must contain the field. Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AtLeastAttribute(double lowest) : Attribute
{
    public double Lowest => lowest;
}

/// <summary>Sets a limit that the number must exceed. Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AboveAttribute(double limit) : Attribute
{
    public double Limit => limit;
}

/// <summary>Sets the highest allowed number. Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AtMostAttribute(double highest) : Attribute
{
    public double Highest => highest;
}

/// <summary>
/// Marks a probability or share: a number from 0 to 1, not a percentage. Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ShareAttribute : Attribute;

/// <summary>Marks a colour, such as "#b0dcff". Only the content compiler uses it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ColorAttribute : Attribute;

/// <summary>
/// Sets the format of a date that is kept as text, such as "dd-MM HH:mm:ss". Only the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class DateFormAttribute(string form) : Attribute
{
    public string Form => form;
}

/// <summary>
/// Marks a nested record, union or list without a key of its own. It is read from the same object as the record that
/// contains it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class InlineAttribute : Attribute;

/// <summary>
/// Marks a value that the data contains in a nested object. The field's key leads to this object, and
/// <see cref="InnerKey"/> to the value in it.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class WithinAttribute(string innerKey) : Attribute
{
    public string InnerKey => innerKey;
}

/// <summary>Names the class that parses the enumeration. It must have a static method Create(string).</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ParsedByAttribute(Type parser) : Attribute
{
    public Type Parser => parser;
}

/// <summary>
/// Marks a reference that finds the other record by a code instead of its id. The argument names the other record's
/// field with the code.
/// </summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ByCodeAttribute(string targetField) : Attribute
{
    public string TargetField => targetField;
}

/// <summary>
/// Marks ids of records of the given class. The field can hold one id, a list of ids or a map with ids as keys. Only
/// the content compiler uses it.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class IdOfAttribute<TTarget> : Attribute;

/// <summary>
/// Marks codes of records of the given class, so that the content compiler can check them. The argument names the field
/// of that class that holds the code.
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

    /// <summary>A drawing with a skeleton that moves its parts.</summary>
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
/// Marks a union: a field that holds a record of one of several classes. A tag in the data decides which.
/// </summary>
/// <remarks>
/// For a union called "Reward", the generator adds the enumeration RewardE with all kinds, the field RewardType with
/// the record's kind, and the field RewardChoice with its tag. The union has the name of the marked field, unless
/// another name is given.
/// </remarks>
[AttributeUsage(AttributeTargets.Field)]
public sealed class UnionAttribute(string? name = null) : Attribute
{
    public string? Name => name;
}

/// <summary>Sets the key under which the data contains a union's tag. Without this attribute, it is "choice".</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class TagAttribute(string key) : Attribute
{
    public string Key => key;
}

/// <summary>
/// Adds a class of records to a union, and the tag that stands for it in the data. The enumeration's member is named
/// after the tag, with a capital first letter, unless another name is given.
/// </summary>
[AttributeUsage(AttributeTargets.Field, AllowMultiple = true)]
public sealed class VariantAttribute<TRecord>(string tag, string? member = null) : Attribute
{
    public string Tag => tag;

    public string? Member => member;
}
