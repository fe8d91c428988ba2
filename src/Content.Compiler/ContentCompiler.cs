using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Facts;

namespace Kesh.Content.Compiler;

/// <summary>
/// From authored files to packed templates: read, check against the declarations of the records, pack for each
/// language, load the result as the game would, and check the rules that no declaration can express.
/// </summary>
public sealed class ContentCompiler
{
    private readonly AssetList _assets = new();

    public Problems Problems { get; } = new();

    public ContentSource? Source { get; private set; }

    /// <summary>The packed templates by language and identifier.</summary>
    public Dictionary<string, Dictionary<string, byte[]>> Packed { get; } = [];

    /// <summary>Whether all is well. Otherwise <see cref="Problems"/> says what isn't.</summary>
    public bool Compile(string assetsFolder)
    {
        FactFiles.Check(Path.Combine(assetsFolder, "facts"), _assets, Problems);
        var source = ContentSource.Read(assetsFolder, Problems);
        if (Problems.All.Exists(problem => problem.IsUnreadable))
        {
            return false;                               // else all that names a record of that file would seem wrong, too
        }

        CheckThatAllAreThere(source, Path.Combine(assetsFolder, "templates"));
        Compile(source);
        _assets.Check(assetsFolder, Problems);
        if (Problems.All.Count == 0)
        {
            var (storage, facts) = (Load(Languages.All[0]), Path.Combine(assetsFolder, "facts"));
            FactFiles.CheckAgainst(source, storage, facts, Problems);
            FilmFiles.Check(Path.Combine(assetsFolder, "films"), DB.Load(facts).GetFirst<BattleSettings>(), storage, Problems);
        }

        return Problems.All.Count == 0;
    }

    public bool Compile(ContentSource source)
    {
        Source = source;
        foreach (var language in Languages.All)
        {
            var packer = new RecordPacker(source, Problems, language, _assets);
            Packed[language] = source.Templates.ToDictionary(template => template.Identifier, template => packer.Pack(template).Encode());
        }

        // Rules look at whole records: with broken ones they would only repeat what was said.
        if (Problems.All.Count == 0)
        {
            ContentRules.Check(Load(Languages.All[0]), source, Problems);
        }

        return Problems.All.Count == 0;
    }

    /// <summary>A store filled with the packed bytes, as the game fills it.</summary>
    public Storage Load(string language)
    {
        var storage = new Storage();
        foreach (var (identifier, bytes) in Packed[language])
        {
            storage.AddFileBinary(identifier, bytes);
        }

        return storage;
    }

    /// <summary>A missing template would be packed empty: fights would run on zeros, and screens show nothing.</summary>
    private void CheckThatAllAreThere(ContentSource source, string folder)
    {
        foreach (var template in source.Templates.Where(template => template.Root is null))
        {
            var file = Path.Combine(folder, template.Identifier + ".jsonc");
            Problems.Add(new Problem(file, 1, 1, $"The template \"{template.Identifier}\" is missing: write {{ }} if there is to be nothing in it"));
        }
    }
}
