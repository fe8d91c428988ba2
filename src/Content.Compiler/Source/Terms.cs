using System.Text.RegularExpressions;

namespace Kesh.Content.Compiler.Source;

/// <summary>Reports words that texts for players must not use, and the agreed names to use instead.</summary>
public static class Terms
{
    /// <summary>
    /// Name of the file with the agreed names, without its extension. It is in the folder of the phrases.
    /// </summary>
    public const string FileName = "terms";

    /// <summary>
    /// What may follow a word of the file. Russian words are only beginnings, and English ones can have an ending.
    /// Words of three letters such as "tap" double the last one, so "taped" comes from another word.
    /// </summary>
    private const string Rest = @"(?:(?<=\p{IsCyrillic})|(?:s|(?<!\b\w[aeiou]\w)(?:es|ed|ing))?\b)";

    /// <param name="terms">
    /// The agreed names. Each entry has the name of one thing in every language, and under "not" the words that texts
    /// must not use for it.
    /// </param>
    public static void Check(SourceNode terms, IEnumerable<SourceNode?> templates, Problems problems)
    {
        var names = new Dictionary<string, SourceNode>(StringComparer.OrdinalIgnoreCase);
        foreach (var (_, term, _, _) in terms.Members)
        {
            var isWhole = Array.TrueForAll(Languages.Original, language => term[language] is { Kind: SourceKind.Text });
            if (!isWhole || term["not"] is not { Items: { Count: > 0 } words }
                || !words.TrueForAll(static word => word is { Kind: SourceKind.Text, Text.Length: > 0 }))
            {
                problems.Add(
                    term, $"A term has its name in {string.Join(" and ", Languages.Original)}, and under \"not\" a list of the words that it replaces");
                continue;
            }

            words.ForEach(word => names[word.Text] = term);
        }

        if (names.Count > 0)
        {
            var wrong = new Regex(
                $@"\b({string.Join('|', names.Keys.Select(Regex.Escape))}){Rest}", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant);
            foreach (var template in templates.OfType<SourceNode>())
            {
                Check(template, wrong, names, problems);
            }
        }
    }

    private static void Check(SourceNode node, Regex wrong, Dictionary<string, SourceNode> names, Problems problems)
    {
        foreach (var (key, value, _, _) in node.Members)
        {
            if (value.Kind == SourceKind.Text && Languages.Original.Contains(key) && wrong.Match(value.Text) is { Success: true } match)
            {
                problems.Add(value, $"\"{match.Value}\" goes by another name: \"{names[match.Groups[1].Value][key]!.Text}\" (see {FileName}.jsonc)");
            }

            Check(value, wrong, names, problems);
        }

        node.Items.ForEach(item => Check(item, wrong, names, problems));
    }
}
