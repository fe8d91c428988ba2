/*
 * Reads the JSON settings, puts ids in place of record names, checks them and writes them out for
 * the game. The constructor does all the reading: each file is parsed, converted, turned into an
 * object if its name belongs to a known class, and compared with the attributes of that class.
 * What gets through is kept in memory, where the later steps find it. CheckAgainst needs the
 * loaded templates and so has to come after they are packed, while Write only needs the kept
 * texts. Mistakes don't throw; they are collected in the problems that the caller passes in.
 */
using System.Collections;
using System.Reflection;
using System.Text.Json;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Facts;
using Kesh.Content.Records;
using Kesh.Runtime;

namespace Kesh.Content.Compiler;

/// <summary>
/// The facts, which are the settings in assets/facts. They are checked and copied, but not compiled: the game reads the
/// same files, with ids instead of the names of records.
/// </summary>
public sealed class FactFiles
{
    private readonly ContentSource _source;
    private readonly Problems _problems;
    /// <summary>
    /// Text already has ids instead of names, so it can differ from the file at Path. Fact is null
    /// where no class is known for the file.
    /// </summary>
    private readonly List<(string Path, string Text, Fact? Fact)> _files = [];
    /// <summary>
    /// The type of a property doesn't tell string from string?, so the annotation has to be looked
    /// up with this. It is shared because it caches what it has looked up.
    /// </summary>
    private readonly NullabilityInfoContext _nullability = new();

    /// <summary>Reads the facts, and reports mistakes that are visible without the rest of the content.</summary>
    public FactFiles(string folder, ContentSource source, AssetList assets, Problems problems)
    {
        (_source, _problems) = (source, problems);
        foreach (var path in In(folder))
        {
            // The try is inside the loop so that one broken file doesn't hide the mistakes in
            // those after it.
            try
            {
                Read(path, assets);
            }
            catch (JsonException error)
            {
                problems.Add(ToProblem(path, error));
            }
            catch (InvalidDataException error)
            {
                // This exception carries no position, so the problem points to the start of the
                // file.
                problems.Add(new Problem(path, 1, 1, error.Message));
            }
        }
    }

    public DB Facts { get; } = new();

    /// <summary>
    /// Checks the facts against the rest of the content. Call this only if the earlier checks found no problems.
    /// </summary>
    public void CheckAgainst(Storage storage)
    {
        var report = new RuleReport(new RecordTree(storage, _source), _source, _problems);
        ShopRules.CheckProducts(Facts.GetFirst<PhoneShop>(), report);
        QuestRules.CheckTutorial([.. Facts.GetAll<TutorialPhaseConf>()], report);
        var battles = Facts.GetFirst<BattleSettings>();
        foreach (var (path, _, fact) in _files)
        {
            // The pattern "is var grid" matches whatever the call returns. It only gives the
            // result a name, so that both checks of a phase can use it.
            var faults = fact switch
            {
                TutorialPhaseConf phase when battles.GetFightModeInfo(phase.FightMode) is var grid =>
                    TutorialRules.Check(phase, grid, storage).Concat(TutorialRules.CheckCards(phase.Rounds, grid, storage)),
                CardShows shows => ShowRules.Check(shows, storage),
                EmitterSettings emitter => emitter.FindFaults(),
                PreconfiguredFight fight => TutorialRules.CheckCards(fight.Rounds, battles.GetFightModeInfo(fight.FightMode), storage),
                _ => [],
            };
            foreach (var fault in faults)
            {
                _problems.Add(new Problem(path, 1, 1, fault));
            }
        }
    }

    /// <summary>
    /// Writes the facts into the folder from which the game reads them. Deletes all others there, because the game
    /// would still read a fact that was removed or renamed.
    /// </summary>
    public void Write(string target)
    {
        Directory.CreateDirectory(target);
        // The keys are built from the target and the file name, as are the paths that In returns
        // for that folder. That lets the search for old files compare plain strings.
        var texts = _files.ToDictionary(file => Path.Combine(target, Path.GetFileName(file.Path)), static file => file.Text);
        foreach (var (path, text) in texts)
        {
            File.WriteAllText(path, text);
        }

        // In sorts the paths and so has read the whole folder before the first one is deleted. It
        // returns only .json files, so others stay.
        foreach (var old in In(target).Where(path => !texts.ContainsKey(path)))
        {
            PatientFile.Delete(old);
        }
    }

    internal static Problem ToProblem(string path, JsonException error) =>
        new(path, (int)(error.LineNumber ?? 0) + 1, (int)(error.BytePositionInLine ?? 0) + 1, error.Message);

    /// <summary>
    /// A missing folder counts as an empty one. The ordinal order keeps the order of the problems
    /// the same on every machine.
    /// </summary>
    internal static IEnumerable<string> In(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal) : [];

    private void Read(string path, AssetList assets)
    {
        var text = File.ReadAllText(path);
        if (SourceReader.Read(path, text, _problems) is not { } root)
        {
            return;
        }

        // The compiler knows no class for some of the files. They only need to be valid JSON.
        Fact? fact = null;
        if (DB.FindKind(Path.GetFileName(path)) is { } kind)
        {
            // Names must become ids before DB.Read, which gets the converted text. The check below
            // uses the tree that was read from the text as written. If either call throws, the
            // file is kept neither in Facts nor for Write.
            text = RecordNames.ToIds(text, root, kind, _source, _problems);
            fact = DB.Read(Path.GetFileName(path), text);
            Check(kind, root, assets);
        }

        if (fact != null)
        {
            Facts.Add(fact);
        }

        _files.Add((path, text, fact));
    }

    /// <summary>
    /// Checks an object, and the objects in it, against the attributes of their classes. Collects the assets that they
    /// name.
    /// </summary>
    private void Check(Type type, SourceNode node, AssetList assets)
    {
        if (type.IsAssignableTo(typeof(IDictionary)))
        {
            node.Members.ForEach(member => CheckElement(type.GetGenericArguments()[1], member.Value, assets));
        }
        else if (type.IsAssignableTo(typeof(IList)))
        {
            // An array such as int[] tells its element type directly. For List<int> that is null,
            // and the generic argument is used.
            node.Items.ForEach(item => CheckElement(type.GetElementType() ?? type.GetGenericArguments()[0], item, assets));
        }
        else if (type.Namespace == typeof(Fact).Namespace && node.Kind == SourceKind.Object)
        {
            // The loop follows the class and not the file, because a required property that the
            // file leaves out must be noticed too.
            foreach (var property in type.GetProperties())
            {
                Check(property, node, assets);
            }
        }
    }

    private void CheckElement(Type type, SourceNode node, AssetList assets)
    {
        if (node.Kind == SourceKind.Null)
        {
            _problems.Add(node, "This can't be null");
        }

        Check(type, node, assets);
    }

    private void Check(PropertyInfo property, SourceNode owner, AssetList assets)
    {
        var key = JsonNamingPolicy.CamelCase.ConvertName(property.Name);
        var value = owner[key];
        // The first branch that fits decides, so the order matters. A required empty text is
        // reported here, before the branch for assets would let it pass.
        if (property.IsDefined(typeof(RequiredAttribute)) && value is null or { Kind: SourceKind.Text, Text: "" })
        {
            _problems.Add(value ?? owner, $"\"{key}\" is missing");
        }
        else if (value == null)
        {
            return;
        }
        else if (value.Kind == SourceKind.Null && _nullability.Create(property).WriteState == NullabilityState.NotNull)
        {
            _problems.Add(value, $"\"{key}\" can't be null");
        }
        else if (property.GetCustomAttribute<AssetAttribute>() is { } asset)
        {
            if (value is { Kind: SourceKind.Text, Text.Length: > 0 })
            {
                assets.Add(asset.Kind, value);
            }
        }
        else if (property.IsDefined(typeof(ColorAttribute)))
        {
            if (value.Kind == SourceKind.Text && !IsColor(value.Text))
            {
                _problems.Add(value, $"\"{key}\" is a colour such as \"#b0dcff\", not {value.Describe()}");
            }
        }
        else if (value.Kind == SourceKind.Number)
        {
            CheckRange(property, key, value);
        }
        else
        {
            Check(property.PropertyType, value, assets);
        }
    }

    /// <summary>
    /// Exactly six hexadecimal digits must follow the #, in either case: "#b0dcff" passes, "#fff"
    /// doesn't.
    /// </summary>
    private static bool IsColor(string text) => text is ['#', .. { Length: 6 } digits] && digits.All(char.IsAsciiHexDigit);

    private void CheckRange(PropertyInfo property, string key, SourceNode value)
    {
        // A limit that isn't declared becomes infinite and so refuses nothing. A share lies from 0
        // to 1, both included, whatever AtLeast and AtMost say. Above excludes its limit: with
        // Above 0 the value 0 is refused, with AtLeast 0 it passes.
        var isShare = property.IsDefined(typeof(ShareAttribute));
        var above = property.GetCustomAttribute<AboveAttribute>()?.Limit ?? double.NegativeInfinity;
        var lowest = isShare ? 0 : property.GetCustomAttribute<AtLeastAttribute>()?.Lowest ?? double.NegativeInfinity;
        var highest = isShare ? 1 : property.GetCustomAttribute<AtMostAttribute>()?.Highest ?? double.PositiveInfinity;
        if (value.Number <= above || value.Number < lowest || value.Number > highest)
        {
            _problems.Add(value, $"\"{key}\" is {RangeText.Of(above, lowest, highest)}, not {value.Describe()}");
        }
    }
}
