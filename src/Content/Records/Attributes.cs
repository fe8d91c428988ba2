namespace Kesh.Content.Records;

/// <summary>The record class of a template that holds many records by id. The number is its place in the store.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class DictionaryTemplateAttribute(int number, string identifier, string accessor, string caption) : Attribute
{
    public int Number => number;

    public string Identifier => identifier;

    public string Accessor => accessor;

    public string Caption => caption;
}

/// <summary>The record class of a template that is one record. The store's accessor is named like the class.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class SettingsTemplateAttribute(int number, string identifier) : Attribute
{
    public int Number => number;

    public string Identifier => identifier;
}

/// <summary>The record reads "title" into <see cref="ContentEntity.Title"/>.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class TitledAttribute : Attribute;

/// <summary>
/// Players read this text: it must be there in every language. On a class it means the title.
/// Only the compiler looks at this.
/// </summary>
[AttributeUsage(AttributeTargets.Class | AttributeTargets.Field)]
public sealed class LocalizedAttribute : Attribute;

/// <summary>The record reads "id" though it is no template's record (those always do).</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class IdentifiedAttribute : Attribute;

/// <summary>The wire key, where it isn't the member's name with a small first letter.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class KeyAttribute(string key) : Attribute
{
    public string Key => key;
}

/// <summary>A public field that is no part of the data.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class NotReadAttribute : Attribute;

/// <summary>A code text: taken as it stands, without line breaks.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RawAttribute : Attribute;

/// <summary>The data must name this field: its default would play wrongly. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class RequiredAttribute : Attribute;

/// <summary>
/// The lowest number that plays well; of a list or a map it holds for each element. What is missing reads as 0, so where
/// 0 is too low the data must name the field. Only the compiler looks at this.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AtLeastAttribute(double lowest) : Attribute
{
    public double Lowest => lowest;
}

/// <summary>The number must be higher than this one. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AboveAttribute(double limit) : Attribute
{
    public double Limit => limit;
}

/// <summary>The highest number that plays well. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class AtMostAttribute(double highest) : Attribute
{
    public double Highest => highest;
}

/// <summary>A chance or a share: from 0 to 1, not percent. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ShareAttribute : Attribute;

/// <summary>The text is a date of exactly this form. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class DateFormAttribute(string form) : Attribute
{
    public string Form => form;
}

/// <summary>The nested record or union has no key of its own: it is read from the record's own object.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class InlineAttribute : Attribute;

/// <summary>The value stands one level deeper, in the object under the field's key.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class WithinAttribute(string innerKey) : Attribute
{
    public string InnerKey => innerKey;
}

/// <summary>An enumeration with a parser of its own: a class with a static Create(string).</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ParsedByAttribute(Type parser) : Attribute
{
    public Type Parser => parser;
}

/// <summary>A reference by code: the named field of the target is compared with the stored code.</summary>
[AttributeUsage(AttributeTargets.Property)]
public sealed class ByCodeAttribute(string targetField) : Attribute
{
    public string TargetField => targetField;
}

/// <summary>Plain ids (a number, a list, the keys of a map) of the target's records. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class IdOfAttribute<TTarget> : Attribute;

/// <summary>Plain codes of the target's records, compared with its named field. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CodeOfAttribute<TTarget>(string targetField) : Attribute
{
    public string TargetField => targetField;
}

/// <summary>The text is the path of something drawn or heard. Only the compiler looks at this.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class AssetAttribute(AssetKind kind) : Attribute
{
    public AssetKind Kind => kind;
}

public enum AssetKind
{
    None,

    /// <summary>One drawing.</summary>
    Picture,

    /// <summary>The folder of a fighter's drawings.</summary>
    Fighter,

    /// <summary>The folder of a battlefield's drawings.</summary>
    Field,

    /// <summary>A drawing with its skeleton.</summary>
    Skeleton,

    /// <summary>Something that moves by itself: a blow, an aura, a bullet.</summary>
    Effect,

    Sound,
    Video,

    /// <summary>A view made of screen elements.</summary>
    View,

    /// <summary>An icon among the letters of a text, by its name alone.</summary>
    Glyph,

    /// <summary>One of those that fighters have, by its name.</summary>
    Animation,
}

/// <summary>
/// A field that holds one of several record classes, chosen by a tag. The name, by default the field's own, is that of
/// the generated members: the enumeration with the ending E, the kind (Type) and the tag as read (Choice).
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class UnionAttribute(string? name = null) : Attribute
{
    public string? Name => name;
}

/// <summary>The wire key of a union's tag, where it isn't "choice".</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class TagAttribute(string key) : Attribute
{
    public string Key => key;
}

/// <summary>One kind of a union: its tag, and the enumeration's member where that isn't the tag with a capital.</summary>
[AttributeUsage(AttributeTargets.Field, AllowMultiple = true)]
public sealed class VariantAttribute<TRecord>(string tag, string? member = null) : Attribute
{
    public string Tag => tag;

    public string? Member => member;
}
