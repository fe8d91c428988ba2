using System.Globalization;
using System.Text.RegularExpressions;

namespace Kesh.Content.Compiler;

/// <summary>
/// The list of pictures, sounds and other assets that every game of the current version has. Games get the content from
/// their server, but not its assets. So a game that is older than the content may lack some.
/// </summary>
/// <param name="root">Folder of the repository.</param>
public sealed partial class ShippedAssets(string root)
{
    private readonly string _list = Path.Combine(root, "src", "Core", "App", "ShippedAssets.txt");
    private readonly string _version = Path.Combine(root, "src", "Core", "App", "BuildConfig.cs");

    /// <summary>
    /// Returns what the content names and the list doesn't contain, such as "picture icons/horn". Assets that the
    /// content no longer names don't matter.
    /// </summary>
    public IReadOnlyList<string> FindNew(ContentCompiler compiler) => [.. FindNamed(compiler).Except(File.ReadLines(_list))];

    /// <summary>Writes the list again.</summary>
    /// <param name="raisesVersion">Whether to raise the last number of the game's version too.</param>
    /// <returns>The game's version.</returns>
    public string Renew(ContentCompiler compiler, bool raisesVersion)
    {
        File.WriteAllLines(_list, FindNamed(compiler));
        var code = File.ReadAllText(_version);
        if (raisesVersion)
        {
            code = Version().Replace(
                code, static found => found.Groups[1].Value + (int.Parse(found.Groups[2].Value, CultureInfo.InvariantCulture) + 1), count: 1);
            File.WriteAllText(_version, code);
        }

        return Version().Match(code).Value.Split('"')[1];
    }

    private IEnumerable<string> FindNamed(ContentCompiler compiler) => Directory.EnumerateFiles(Path.Combine(root, "assets", "phrases"))
        .SelectMany(static file => Sprite().Matches(File.ReadAllText(file))).Select(static found => $"glyph {found.Groups[1].Value}")
        .Concat(compiler.Assets.Names).Distinct().Order(StringComparer.Ordinal);

    [GeneratedRegex("(Version = \"[0-9.]+\\.)([0-9]+)")]
    private static partial Regex Version();

    [GeneratedRegex("<sprite name=([^>]+)>")]
    private static partial Regex Sprite();
}
