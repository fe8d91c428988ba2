using Kesh.Client.Ui.Style;
using Kesh.Engine;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

/// <summary>The files of windows and items. Each is parsed only once.</summary>
public sealed class ScreenFiles
{
    /// <summary>Name of the element that replaces a faulty or missing file. Its text is the error message.</summary>
    internal const string Broken = "broken";

    private const string Ending = ".xml";

    /// <summary>The public components of this project, by the names that files use.</summary>
    private static readonly Dictionary<string, Type> Components = ByName(typeof(ScreenFiles).Assembly.GetExportedTypes()
        .Where(static type => type is { IsNested: false, IsAbstract: false } && type.IsAssignableTo(typeof(Component))));

    private readonly Func<string, string> _readText;
    private readonly Library<MarkupElement> _files;
    private string _problem = "";

    public ScreenFiles()
        : this(AssetFolder.Path("screens"))
    {
    }

    public ScreenFiles(string folder)
        : this(path => ReadBelow(folder, path))
    {
    }

    /// <param name="readText">Returns the text of a file. The argument is its path in the folder of screens.</param>
    public ScreenFiles(Func<string, string> readText)
    {
        _readText = readText;
        _files = new Library<MarkupElement>("screen", Read, path => MakeNotice(path, _problem));
    }

    /// <exception cref="FormatException">
    /// The file of the styles has a mistake, which every window that needs a style then shows.
    /// </exception>
    public StyleSheet Style => field ??= new StyleSheet(_files.Get(StyleSheet.File + Ending));

    /// <summary>Classes of windows and components that aren't in this project, such as those of tests.</summary>
    public Dictionary<string, Type> MoreTypes { get; } = [];

    internal Type? FindType(string name) => MoreTypes.GetValueOrDefault(name) ?? Components.GetValueOrDefault(name);

    /// <summary>The text of a file that belongs to a window, such as a state machine.</summary>
    internal string ReadText(MarkupElement at, string path)
    {
        try
        {
            return _readText(path);
        }
        catch (IOException error)
        {
            throw at.Fault(error.Message);
        }
    }

    internal bool Has(string path)
    {
        try
        {
            return _readText(path + Ending) != "";
        }
        catch (Exception error) when (error is IOException or FormatException)
        {
            return false;
        }
    }

    /// <param name="path">Path in the folder of screens, without the extension.</param>
    internal MarkupElement Get(string path) => _files.Get(path + Ending);

    /// <summary>Maps the names of classes to the classes. Throws if two of them have the same name.</summary>
    internal static Dictionary<string, Type> ByName(IEnumerable<Type> components)
    {
        var found = new Dictionary<string, Type>();
        foreach (var type in components)
        {
            if (!found.TryAdd(type.Name, type))
            {
                throw new InvalidOperationException(
                    $"{found[type.Name]} and {type} have the same name. Rename one of them, because the files of windows use these names.");
            }
        }

        return found;
    }

    internal static MarkupElement MakeNotice(string path, string problem) => new(Broken, path, 0, [new("text", problem)], []);

    private static string ReadBelow(string folder, string path) => FolderPath.Find(folder, path) is { } full
        ? File.ReadAllText(full)
        : throw new FormatException($"{path} lies outside the screens' folder");

    private MarkupElement Read(string path)
    {
        try
        {
            using var text = new StringReader(_readText(path));
            return MarkupReader.Read(path, text);
        }
        catch (Exception error)
        {
            _problem = error.Message;
            throw;
        }
    }
}
