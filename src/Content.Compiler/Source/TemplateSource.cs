using Kesh.Content.Records;
using Kesh.Content.Store;

namespace Kesh.Content.Compiler.Source;

/// <summary>
/// An authored template. Records refer to its records by name, id or code. Ids must never change, because players' data
/// contains them.
/// </summary>
public sealed class TemplateSource(TypeInfo type, SourceNode? root)
{
    private readonly Dictionary<string, (int Id, SourceNode Record)> _byName = [];
    private readonly Dictionary<int, string> _byId = [];
    private readonly HashSet<int> _named = [];
    private readonly Dictionary<string, List<SourceNode>> _codes = [];

    public TypeInfo Type => type;

    public string Identifier => type.Identifier;

    /// <summary>The root of the file, or null if the file doesn't exist or isn't valid JSON.</summary>
    public SourceNode? Root => root;

    public RecordSchema Schema { get; } = type.Schema();

    public IReadOnlyCollection<string> Names => _byName.Keys;

    public IEnumerable<SourceMember> Records => root is { Kind: SourceKind.Object } ? root.Members : [];

    public int? IdOf(string name) => _byName.TryGetValue(name, out var record) ? record.Id : null;

    public bool HasId(int id) => _byId.ContainsKey(id);

    /// <summary>Remembers that a record refers to the one with this id.</summary>
    public void Name(int id) => _named.Add(id);

    public bool IsNamed(int id) => _named.Contains(id);

    /// <summary>
    /// Returns the codes that the template's records have under this key. Reports those that appear twice, because
    /// references need them to be unique.
    /// </summary>
    public List<SourceNode> Codes(string key, Problems problems)
    {
        if (!_codes.TryGetValue(key, out var codes))
        {
            _codes[key] = codes = [.. Records.Select(record => record.Value[key]).OfType<SourceNode>()];
            foreach (var again in SourceNode.FindRepeated(codes))
            {
                problems.Add(again, $"Another record has the {key} {again.Describe()} already: whoever asks for it gets that one");
            }
        }

        return codes;
    }

    public SourceNode? CodeOf(string name, string key) =>
        _byName.TryGetValue(name, out var record) ? record.Record[key] : null;

    /// <summary>Collects the ids of all records, so that references can be checked in any order.</summary>
    public void Index(Problems problems)
    {
        if (!type.IsDictionary || root is null)
        {
            return;
        }

        if (root.Kind != SourceKind.Object)
        {
            problems.Add(root, $"{Identifier} must be an object that holds its records under names");
            return;
        }

        var ids = root.Members.Select(static record => record.Value["id"]?.Number ?? 0).Where(static id => id is >= 0 and < int.MaxValue);
        var free = Math.Floor(ids.DefaultIfEmpty().Max()) + 1;
        foreach (var (name, record, _, _) in root.Members)
        {
            if (record["id"] is not { Kind: SourceKind.Number, Number: > 0 and <= int.MaxValue } id || id.Number % 1 != 0)
            {
                problems.Add(record["id"] ?? record, $"The record \"{name}\" needs an \"id\", a whole number from 1: {free} is free");

                // Add the record anyway. Otherwise references to its name would be reported as wrong.
                _byName[name] = (0, record);
                continue;
            }

            if (!_byId.TryAdd((int)id.Number, name))
            {
                problems.Add(id, $"The id {id.Number} belongs to \"{_byId[(int)id.Number]}\" already: {free} is free");
            }

            // Add records with a duplicate id, too. Otherwise references to their names would be reported as wrong.
            _byName[name] = ((int)id.Number, record);
        }
    }
}
