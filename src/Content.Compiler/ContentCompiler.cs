using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Facts;

namespace Kesh.Content.Compiler;

/// <summary>
/// Compiles the authored files into packed templates. It reads them, checks them against the declarations of the
/// records and packs them for each language. Then it loads the result as the game does, and checks the rules that
/// declarations can't express.
/// </summary>
public sealed class ContentCompiler
{
    /// <summary>
    /// The assets that the facts refer to. A game always has them, because it is delivered with its facts and assets.
    /// </summary>
    private readonly AssetList _assetsOfFacts = new();

    /// <summary>The assets that the templates refer to.</summary>
    public AssetList Assets { get; } = new();

    public Problems Problems { get; } = new();

    public ContentSource? Source { get; private set; }

    /// <summary>The facts; null if only templates were compiled, or if one of them can't be read.</summary>
    public FactFiles? Facts { get; private set; }

    /// <summary>The packed templates, by language and identifier.</summary>
    public Dictionary<string, Dictionary<string, byte[]>> Packed { get; } = [];

    /// <summary>
    /// Compiles the templates and phrases in the folder, and checks the facts and films. Returns false if there are
    /// <see cref="Problems"/>.
    /// </summary>
    public bool Compile(string assetsFolder)
    {
        // Stop as soon as a file can't be read. Otherwise every reference to one of its records would be reported as
        // wrong.
        var source = ContentSource.Read(assetsFolder, Problems);
        if (Problems.HasUnreadable)
        {
            return false;
        }

        Facts = new FactFiles(Path.Combine(assetsFolder, "facts"), source, _assetsOfFacts, Problems);
        if (Problems.HasUnreadable)
        {
            return false;
        }

        CheckThatAllAreThere(source, Path.Combine(assetsFolder, "templates"));
        Compile(source);
        Assets.Check(assetsFolder, Problems);
        _assetsOfFacts.Check(assetsFolder, Problems);
        if (Problems.All.Count == 0)
        {
            var storage = Load(Languages.First);
            Facts.CheckAgainst(storage);
            FilmFiles.Check(Path.Combine(assetsFolder, "films"), Facts.Facts.GetFirst<BattleSettings>(), storage, Problems);
        }

        return Problems.All.Count == 0;
    }

    public bool Compile(ContentSource source)
    {
        Source = source;
        foreach (var language in source.Languages)
        {
            var packer = new RecordPacker(source, Problems, language, Assets);
            Packed[language] = source.Templates.ToDictionary(template => template.Identifier, template => packer.Pack(template).Encode());
        }

        // Rules need complete records. For broken ones, they could report problems that don't exist.
        if (Problems.All.Count == 0)
        {
            ContentRules.Check(Load(Languages.First), source, Problems);
        }

        return Problems.All.Count == 0;
    }

    /// <summary>Creates a store and loads the packed templates into it, as the game does.</summary>
    public Storage Load(string language)
    {
        var storage = new Storage();
        foreach (var (identifier, bytes) in Packed[language])
        {
            storage.AddFileBinary(identifier, bytes);
        }

        return storage;
    }

    /// <summary>
    /// Reports missing templates. They would be packed as empty ones, so fights would use zeros and windows would be
    /// empty.
    /// </summary>
    private void CheckThatAllAreThere(ContentSource source, string folder)
    {
        foreach (var template in source.Templates.Where(template => template.Root is null))
        {
            var file = Path.Combine(folder, template.Identifier + ".jsonc");
            Problems.Add(new Problem(file, 1, 1, $"The template \"{template.Identifier}\" is missing: write {{ }} if there is to be nothing in it"));
        }
    }
}
