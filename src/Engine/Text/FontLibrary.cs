namespace Kesh.Engine.Text;

/// <summary>The fonts of one folder by file name, each read when it is first asked for.</summary>
public sealed class FontLibrary(string folder)
{
    public const string Regular = "Roboto-Regular";
    public const string Bold = "Roboto-Bold";
    public const string Black = "Roboto-Black";

    /// <summary>The heaviest cut with round corners: for titles and buttons.</summary>
    public const string Soft = Black + RoundEnding;

    /// <summary>Behind the name of any font, it rounds the corners of its letters.</summary>
    private const string RoundEnding = "-Round";

    private readonly Dictionary<string, Font> _fonts = [];

    /// <summary>The fonts that stand beside the program.</summary>
    public static FontLibrary Packaged { get; } = new(Path.Combine(AppContext.BaseDirectory, "fonts"));

    public Font Get(string name)
    {
        lock (_fonts)
        {
            if (!_fonts.TryGetValue(name, out var font))
            {
                // A name from a text or a screen never leads out of the folder.
                var file = Path.GetFileName(name);
                var isRound = file.EndsWith(RoundEnding, StringComparison.Ordinal);
                file = isRound ? file[..^RoundEnding.Length] : file;
                _fonts[name] = font = Font.Load(Path.Combine(folder, file + ".ttf"), isRound);
                if (name == Regular)
                {
                    font.Bold = Get(Bold);
                }
            }

            return font;
        }
    }
}
