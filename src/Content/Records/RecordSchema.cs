namespace Kesh.Content.Records;

/// <summary>What a record class reads, as its declaration says: the content compiler checks authored data against it.</summary>
public sealed record RecordSchema(string Name, IReadOnlyList<FieldSchema> Fields);

/// <summary>How a field is read. Map and list have an element kind besides.</summary>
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

    /// <summary>The template that ids or codes lead to.</summary>
    public string? Target { get; init; }

    /// <summary>The target's key that holds the code; null for references by id.</summary>
    public string? TargetCode { get; init; }

    public bool CodeIsText { get; init; }

    /// <summary>The keys of a map are numbers.</summary>
    public bool KeyIsInt { get; init; }

    public string? Within { get; init; }

    public bool Inline { get; init; }

    public bool Required { get; init; }

    public bool Localized { get; init; }

    /// <summary>The numbers that play well. Without a declaration all do.</summary>
    public double Lowest { get; init; } = double.NegativeInfinity;

    public double Highest { get; init; } = double.PositiveInfinity;

    /// <summary>The number must lie above this one.</summary>
    public double Above { get; init; } = double.NegativeInfinity;

    /// <summary>The form of a date that is kept as text.</summary>
    public string? DateForm { get; init; }

    public AssetKind Asset { get; init; }

    /// <summary>The names an enumeration knows.</summary>
    public string[] Members { get; init; } = [];

    /// <summary>The nested record, or that of a list's elements.</summary>
    public Func<RecordSchema>? Record { get; init; }

    public string TagKey { get; init; } = "choice";

    /// <summary>How the generated members of a union begin.</summary>
    public string Union { get; init; } = "";

    public VariantSchema[] Variants { get; init; } = [];

    /// <summary>Whether a number is among those that play well.</summary>
    public bool Allows(double number) => number >= Lowest && number <= Highest && number > Above;
}
