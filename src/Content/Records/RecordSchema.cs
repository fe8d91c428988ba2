namespace Kesh.Content.Records;

/// <summary>Describes what a record class reads. The content compiler checks the authored data against it.</summary>
public sealed record RecordSchema(string Name, IReadOnlyList<FieldSchema> Fields);

/// <summary>
/// How a field is read. For lists and maps, <see cref="FieldSchema.Element"/> describes the elements.
/// </summary>
public enum FieldKind
{
    Int,
    Float,
    Flag,
    Text,
    RawText,
    Enum,
    Seconds,
    Minutes,
    Date,
    Record,
    Union,
    Reference,
    CodeReference,
    IdList,
    List,
    Map,
}

public sealed record VariantSchema(string Tag, Func<RecordSchema> Record);

public sealed record FieldSchema(string Key, string Name, FieldKind Kind)
{
    public FieldKind Element { get; init; }

    /// <summary>The template whose records the ids or codes refer to.</summary>
    public string? Target { get; init; }

    /// <summary>
    /// For references by code, the key of the field that contains the code in the referenced record; null for
    /// references by id.
    /// </summary>
    public string? TargetCode { get; init; }

    public bool CodeIsText { get; init; }

    /// <summary>Whether the keys of the map are numbers.</summary>
    public bool KeyIsInt { get; init; }

    public string? Within { get; init; }

    public bool Inline { get; init; }

    public bool Required { get; init; }

    public bool Localized { get; init; }

    /// <summary>The lowest allowed number.</summary>
    public double Lowest { get; init; } = double.NegativeInfinity;

    public double Highest { get; init; } = double.PositiveInfinity;

    /// <summary>A limit that the number must exceed.</summary>
    public double Above { get; init; } = double.NegativeInfinity;

    /// <summary>The format of a date that is kept as text, such as "dd-MM HH:mm:ss"; null for other fields.</summary>
    public string? DateForm { get; init; }

    public AssetKind Asset { get; init; }

    /// <summary>The names of the enumeration's members.</summary>
    public string[] Members { get; init; } = [];

    /// <summary>Returns the schema of the nested record, or of the list's elements.</summary>
    public Func<RecordSchema>? Record { get; init; }

    public string TagKey { get; init; } = "choice";

    /// <summary>Prefix of the generated members that contain a union's kind and tag.</summary>
    public string Union { get; init; } = "";

    public VariantSchema[] Variants { get; init; } = [];

    /// <summary>Whether the field may have this number.</summary>
    public bool Allows(double number) => number >= Lowest && number <= Highest && number > Above;
}
