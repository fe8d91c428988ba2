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

/// <summary>A value of an authored file, with its place in it.</summary>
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

    /// <summary>In the file's order.</summary>
    public List<SourceMember> Members { get; } = [];

    public SourceNode? this[string key] => Members.Find(member => member.Key == key)?.Value;

    /// <summary>The texts and numbers that another one before them has said already.</summary>
    public static IEnumerable<SourceNode> FindRepeated(IEnumerable<SourceNode> nodes) =>
        nodes.GroupBy(static node => (node.Text, node.Number)).SelectMany(static same => same.Skip(1));

    /// <summary>What the value is, in the words of a message.</summary>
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

/// <summary>A key with its value; the place is the key's.</summary>
public sealed record SourceMember(string Key, SourceNode Value, int Line, int Column);
