namespace Kesh.Engine.Text;

/// <summary>The fonts of a folder by their file names. Each is read when it is first needed.</summary>
public sealed class FontLibrary(string folder)
{
    public const string Regular = "Roboto-Regular";
    public const string Bold = "Roboto-Bold";
    public const string Black = "Roboto-Black";

    /// <summary>The boldest font with round corners, for titles and buttons.</summary>
    public const string Soft = Black + RoundEnding;

    /// <summary>Ending that can be added to any font's name to round the corners of its characters.</summary>
    private const string RoundEnding = "-Round";

    private readonly Dictionary<string, Font> _fonts = [];

    /// <summary>The fonts that come with the game.</summary>
    public static FontLibrary Packaged { get; } = new(Path.Combine(AppContext.BaseDirectory, "fonts"));

    public Font Get(string name)
    {
        lock (_fonts)
        {
            if (!_fonts.TryGetValue(name, out var font))
            {
                _fonts[name] = font = Font.Load(FindFile(name), name.EndsWith(RoundEnding, StringComparison.Ordinal));
                if (name == Regular)
                {
                    font.Bold = Get(Bold);
                }
            }

            return font;
        }
    }

    public bool Has(string name) => File.Exists(FindFile(name));

    private string FindFile(string name)
    {
        // Use only the last part of the name. Names come from files such as the screens' styles, and must not lead out
        // of the folder.
        var file = Path.GetFileName(name);
        return Path.Combine(folder, (file.EndsWith(RoundEnding, StringComparison.Ordinal) ? file[..^RoundEnding.Length] : file) + ".ttf");
    }
}
