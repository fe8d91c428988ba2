namespace Kesh.Content.Compiler.Source;

/// <summary>
/// Creates the template of phrases. In its source files, a phrase looks like "code": { "en": …, "ru": … }.
/// </summary>
public static class Phrases
{
    public static SourceNode ToTemplate(IEnumerable<SourceNode?> files, Problems problems)
    {
        var root = new SourceNode(SourceKind.Object, "phrases", 1, 1);
        var codes = new Dictionary<int, string>();
        foreach (var member in files.OfType<SourceNode>().SelectMany(file => file.Members))
        {
            if (root[member.Key] is { } first)
            {
                problems.Add(member, $"The phrase \"{member.Key}\" stands in {first.File}({first.Line}) already");
                continue;
            }

            var id = IdOf(member.Key);
            if (!codes.TryAdd(id, member.Key))
            {
                problems.Add(member, $"By bad luck \"{member.Key}\" gets the same id as \"{codes[id]}\": rename one of them");
                continue;
            }

            root.Members.Add(member with { Value = Record(member, id) });
        }

        return root;
    }

    /// <summary>
    /// Derives the id from the code, so that it stays the same when other phrases are added or moved. A running game
    /// that updates its content finds the records by id.
    /// </summary>
    private static int IdOf(string code)
    {
        var hash = 2166136261;
        foreach (var letter in code)
        {
            hash = (hash ^ letter) * 16777619;
        }

        return (int)(hash & 0x0FFFFFFF) + 1;
    }

    private static SourceNode Record(SourceMember phrase, int id)
    {
        var (code, text, line, column) = phrase;
        var record = new SourceNode(SourceKind.Object, text.File, line, column);
        record.Members.Add(new SourceMember("id", new SourceNode(SourceKind.Number, text.File, line, column) { Number = id }, line, column));
        record.Members.Add(new SourceMember("code", new SourceNode(SourceKind.Text, text.File, line, column) { Text = code }, line, column));
        record.Members.Add(new SourceMember("title", text, line, column));
        return record;
    }
}
