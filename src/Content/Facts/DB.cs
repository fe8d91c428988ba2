using System.Text.Json;

namespace Kesh.Content.Facts;

/// <summary>
/// A collection of facts, which are settings that are delivered with the game. A file's name starts with the name of
/// the fact's class, such as "TutorialPhaseConf.1-fight.json".
/// </summary>
public sealed class DB
{
    private static readonly Type[] Kinds =
    [
        typeof(BuildSettings), typeof(BattleSettings), typeof(TutorialPhaseConf), typeof(PreconfiguredFight), typeof(PhoneShop),
        typeof(EmitterToAnchorSettings), typeof(EmitterInPlaceSettings), typeof(CardShows),
    ];

    private readonly List<Fact> _facts = [];

    /// <summary>
    /// Folder with the facts that the build has checked. In the files of assets/facts, records have names instead of
    /// ids.
    /// </summary>
    public static string PackedFolder => Path.Combine(AppContext.BaseDirectory, "content", "facts");

    public IReadOnlyList<Fact> Facts => _facts;

    /// <summary>
    /// Reads all facts of a folder, in the order of the file names. Files of unknown kinds are ignored.
    /// </summary>
    /// <param name="kinds">Classes of facts to read in addition to those that this class knows.</param>
    public static DB Load(string folder, params ReadOnlySpan<Type> kinds)
    {
        var db = new DB();
        if (Directory.Exists(folder))
        {
            var paths = Directory.GetFiles(folder, "*.json");
            Array.Sort(paths, StringComparer.Ordinal);
            foreach (var path in paths)
            {
                try
                {
                    if (Read(Path.GetFileName(path), File.ReadAllText(path), kinds) is { } fact)
                    {
                        db.Add(fact);
                    }
                }
                catch (JsonException error)
                {
                    throw new InvalidDataException($"{path}({error.LineNumber + 1},{error.BytePositionInLine + 1}): {error.Message}", error);
                }
            }
        }

        return db;
    }

    /// <summary>Reads a fact from a file's name and text. Returns null if the name belongs to no known kind.</summary>
    public static Fact? Read(string fileName, string json, params ReadOnlySpan<Type> kinds) =>
        FindKind(fileName, kinds) is { } kind ? (Fact?)new FactReader().Read(json, kind) : null;

    /// <summary>Returns the class of a fact by its file's name, or null if the name belongs to no known kind.</summary>
    public static Type? FindKind(string fileName, params ReadOnlySpan<Type> kinds)
    {
        foreach (var kind in (ReadOnlySpan<Type>)[.. Kinds, .. kinds])
        {
            if (fileName.StartsWith(kind.Name + ".", StringComparison.OrdinalIgnoreCase))
            {
                return kind;
            }
        }

        return null;
    }

    public void Add(Fact fact)
    {
        if (fact.Id != 0 && GetById<Fact>(fact.Id) is { } other)
        {
            throw new InvalidDataException($"Two facts have the id {fact.Id}: {other.GetType().Name} and {fact.GetType().Name}");
        }

        _facts.Add(fact);
    }

    /// <summary>Returns the first fact of this kind. If there is none, it adds one with default values.</summary>
    public T GetFirst<T>()
        where T : Fact, new()
    {
        if (_facts.OfType<T>().FirstOrDefault() is { } fact)
        {
            return fact;
        }

        _facts.Add(new T());
        return (T)_facts[^1];
    }

    public T? GetById<T>(int id)
        where T : Fact => _facts.OfType<T>().FirstOrDefault(fact => fact.Id == id);

    public IEnumerable<T> GetAll<T>()
        where T : Fact => _facts.OfType<T>();
}
