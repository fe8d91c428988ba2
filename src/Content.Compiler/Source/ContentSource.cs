/*
 * Turns the authored folders into one indexed template for each type in Storage.Templates. Read
 * loads the files, merges the phrases into a single root and passes everything to From. There,
 * inheritance is resolved before the templates collect their ids, because a copied record only
 * gets its final content then. Mistakes are gathered in Problems, and reading goes on after them.
 */
namespace Kesh.Content.Compiler.Source;

/// <summary>
/// The authored templates and phrases, before they are checked against the declarations of the records.
/// </summary>
public sealed class ContentSource
{
    private readonly Dictionary<string, TemplateSource> _templates = [];

    private ContentSource(IEnumerable<TemplateSource> templates)
    {
        foreach (var template in templates)
        {
            _templates[template.Identifier] = template;
        }

        // The loop above must have filled the dictionary, because the indexer reads it. The prefix
        // "Compiler." is needed, as "Languages" alone means the property.
        Languages = Compiler.Languages.FindReady(this["languages"].Root);
        KnownLanguages = Compiler.Languages.FindAll(this["languages"].Root);
    }

    /// <summary>Codes of the languages that players can choose, beginning with English.</summary>
    public IReadOnlyList<string> Languages { get; }

    /// <summary>
    /// Codes of all languages, including those into which the game is still being translated.
    /// </summary>
    public IReadOnlyList<string> KnownLanguages { get; }

    public IEnumerable<TemplateSource> Templates => _templates.Values;

    /// <summary>
    /// Throws for an unknown identifier. A known template without a file is found, but its root is
    /// null.
    /// </summary>
    public TemplateSource this[string identifier] => _templates[identifier];

    /// <summary>Reads the templates and phrases of the folder.</summary>
    public static ContentSource Read(string folder, Problems problems)
    {
        var files = ReadFolder(Path.Combine(folder, "templates"), problems);
        var phrases = ReadFolder(Path.Combine(folder, "phrases"), problems);
        // The terms must leave the dictionary before the merge, or their keys would become
        // phrases. They are null if their file is missing or unreadable.
        _ = phrases.Remove(Terms.FileName, out var terms);
        if (phrases.Count > 0)
        {
            files["phrases"] = Phrases.ToTemplate(phrases.Values, problems);
        }

        if (terms != null)
        {
            // Runs after the phrases have joined the files, so that it gets them too, and before
            // From resolves "like" in these same nodes.
            Terms.Check(terms, files.Values, problems);
        }

        return From(files, problems);
    }

    public static ContentSource From(IReadOnlyDictionary<string, SourceNode?> files, Problems problems)
    {
        var known = Storage.Templates.Select(type => type.Identifier).ToList();
        foreach (var (name, root) in files)
        {
            // A null root comes from a file that SourceReader couldn't parse and has already
            // reported.
            if (root != null && !known.Contains(name))
            {
                problems.Add(root, $"There is no template \"{name}\"{Problems.Suggest(name, known)}");
            }
        }

        var inheritance = new Inheritance(problems);
        foreach (var type in Storage.Templates)
        {
            if (files.GetValueOrDefault(type.Identifier) is { } root)
            {
                inheritance.Resolve(root, type.IsDictionary);
            }
        }

        var source = new ContentSource(Storage.Templates.Select(type => new TemplateSource(type, files.GetValueOrDefault(type.Identifier))));
        foreach (var template in source.Templates)
        {
            template.Index(problems);
        }

        return source;
    }

    private static Dictionary<string, SourceNode?> ReadFolder(string folder, Problems problems)
    {
        var files = new Dictionary<string, SourceNode?>();
        if (Directory.Exists(folder))
        {
            // The fixed order decides which of two equal phrases counts as the first, so it must
            // not depend on the file system.
            foreach (var path in Directory.EnumerateFiles(folder, "*.jsonc").Order(StringComparer.Ordinal))
            {
                files[Path.GetFileNameWithoutExtension(path)] = SourceReader.Read(path, File.ReadAllText(path), problems);
            }
        }

        return files;
    }
}
