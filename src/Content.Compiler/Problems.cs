using Kesh.Content.Compiler.Source;

namespace Kesh.Content.Compiler;

/// <summary>A mistake in the authored content. Its text has the format that builds and editors recognise.</summary>
public sealed record Problem(string File, int Line, int Column, string Message)
{
    /// <summary>Whether the compiler must stop because it can't parse the file.</summary>
    public bool IsUnreadable { get; init; }

    public override string ToString() => $"{File}({Line},{Column}): error CONTENT: {Message}";
}

/// <summary>Collects mistakes, so that authors see more than one in a run.</summary>
public sealed class Problems
{
    /// <summary>
    /// Maximum number of places that <see cref="Shorten"/> lists for the same mistake. If there are more, it lists only
    /// the first <see cref="FirstPlaces"/>.
    /// </summary>
    private const int MaxPlaces = 50;

    private const int FirstPlaces = 5;

    /// <summary>Maximum number of names that <see cref="SuggestAmong"/> lists.</summary>
    private const int MaxListed = 60;

    private readonly HashSet<Problem> _seen = [];

    public List<Problem> All { get; } = [];

    public bool HasUnreadable => All.Exists(static problem => problem.IsUnreadable);

    public void Add(Problem problem)
    {
        if (_seen.Add(problem))
        {
            All.Add(problem);
        }
    }

    public void Add(SourceNode node, string message) => Add(new Problem(node.File, node.Line, node.Column, message));

    public void Add(SourceMember member, string message) =>
        Add(new Problem(member.Value.File, member.Line, member.Column, message));

    /// <summary>
    /// Returns the problems as an author should read them. If the same mistake is in many places, such as a language
    /// that all texts lack, only the first ones are listed, with the number of the others.
    /// </summary>
    public IEnumerable<Problem> Shorten() => All.GroupBy(static problem => problem.Message).SelectMany(static same =>
        same.Count() <= MaxPlaces
            ? same
            : same.Take(FirstPlaces).Select(problem => problem with { Message = $"{same.Key} (and {same.Count() - FirstPlaces} more like these)" }));

    /// <summary>
    /// Returns the end of a message about an unknown name. It suggests a similar known name if there is one, and lists
    /// all known names if there aren't too many.
    /// </summary>
    public static string SuggestAmong(string word, IReadOnlyCollection<string> known) =>
        Suggest(word, known) + (known.Count is > 0 and <= MaxListed ? $"; there are {string.Join(", ", known)}" : "");

    /// <summary>
    /// Returns " (did you mean …?)" with the closest known word, or an empty text if none is similar.
    /// </summary>
    public static string Suggest(string word, IEnumerable<string> known)
    {
        var best = known.Select(candidate => (Word: candidate, Distance: Distance(word, candidate)))
            .OrderBy(pair => pair.Distance)
            .FirstOrDefault((Word: "", Distance: int.MaxValue));
        return best.Distance <= Math.Max(1, word.Length / 3) ? $" (did you mean \"{best.Word}\"?)" : "";
    }

    /// <summary>
    /// Returns how many letters have to be changed, added or removed to turn one word into the other, ignoring case.
    /// </summary>
    private static int Distance(string a, string b)
    {
        var row = Enumerable.Range(0, b.Length + 1).ToArray();
        for (var i = 1; i <= a.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var j = 1; j <= b.Length; j++)
            {
                var change = diagonal + (char.ToLowerInvariant(a[i - 1]) == char.ToLowerInvariant(b[j - 1]) ? 0 : 1);
                diagonal = row[j];
                row[j] = Math.Min(change, Math.Min(row[j], row[j - 1]) + 1);
            }
        }

        return row[^1];
    }
}
