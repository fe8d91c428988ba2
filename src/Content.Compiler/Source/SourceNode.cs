namespace Kesh.Content.Compiler.Source;

public enum SourceKind
{
    Null,
    Flag,
    Number,
    Text,
    List,
    Object,
}

/// <summary>A value from an authored file, with its position.</summary>
public sealed class SourceNode(SourceKind kind, string file, int line, int column)
{
    public SourceKind Kind => kind;

    public string File => file;

    public int Line => line;

    public int Column => column;

    public bool Flag { get; init; }

    public double Number { get; init; }

    public string Text { get; init; } = "";

    public List<SourceNode> Items { get; } = [];

    public List<SourceMember> Members { get; } = [];

    public SourceNode? this[string key] => Members.Find(member => member.Key == key)?.Value;

    /// <summary>Returns the nodes whose text or number has already appeared earlier.</summary>
    public static IEnumerable<SourceNode> FindRepeated(IEnumerable<SourceNode> nodes) =>
        nodes.GroupBy(static node => (node.Text, node.Number)).SelectMany(static same => same.Skip(1));

    /// <summary>Describes the value for messages.</summary>
    public string Describe() => kind switch
    {
        SourceKind.Null => "null",
        SourceKind.Flag => Flag ? "true" : "false",
        SourceKind.Number => Number.ToString(System.Globalization.CultureInfo.InvariantCulture),
        SourceKind.Text => $"\"{Text}\"",
        SourceKind.List => "a list",
        _ => "an object",
    };
}

/// <summary>A key with its value. The position is that of the key.</summary>
public sealed record SourceMember(string Key, SourceNode Value, int Line, int Column);
