using System.Reflection;
using System.Text.Json;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Facts;
using Kesh.Content.Records;

namespace Kesh.Content.Compiler;

/// <summary>
/// Checks and copies the facts, which are the settings in assets/facts. They aren't compiled: the game reads these
/// files as they are.
/// </summary>
public static class FactFiles
{
    public static void Check(string folder, AssetList assets, Problems problems)
    {
        var facts = new DB();
        foreach (var path in In(folder))
        {
            try
            {
                if (DB.Read(Path.GetFileName(path), File.ReadAllText(path)) is { } fact)
                {
                    facts.Add(fact);
                    NoteAssets(fact.GetType(), SourceReader.Read(path, File.ReadAllText(path), problems), assets);
                }
                else
                {
                    // The compiler knows no class for this file, so only check that it is valid JSON.
                    _ = SourceReader.Read(path, File.ReadAllText(path), problems);
                }
            }
            catch (JsonException error)
            {
                problems.Add(ToProblem(path, error));
            }
            catch (InvalidDataException error)
            {
                problems.Add(new Problem(path, 1, 1, error.Message));
            }
        }
    }

    /// <summary>
    /// Checks the facts against the rest of the content. Call this only if the earlier checks found no problems.
    /// </summary>
    public static void CheckAgainst(ContentSource source, Storage storage, string folder, Problems problems)
    {
        var facts = DB.Load(folder);
        var report = new RuleReport(new RecordTree(storage, source), source, problems);
        ShopRules.CheckProducts(facts.GetFirst<PhoneShop>(), report);
        QuestRules.CheckTutorial([.. facts.GetAll<TutorialPhaseConf>()], report);
        var battles = facts.GetFirst<BattleSettings>();
        foreach (var path in In(folder))
        {
            var faults = DB.Read(Path.GetFileName(path), File.ReadAllText(path)) switch
            {
                TutorialPhaseConf phase when battles.GetFightModeInfo(phase.FightMode) is var grid =>
                    TutorialRules.Check(phase, grid, storage).Concat(TutorialRules.CheckCards(phase.Rounds, grid, storage)),
                EmitterSettings emitter => emitter.FindFaults(),
                PreconfiguredFight fight => TutorialRules.CheckCards(fight.Rounds, battles.GetFightModeInfo(fight.FightMode), storage),
                _ => [],
            };
            foreach (var fault in faults)
            {
                problems.Add(new Problem(path, 1, 1, fault));
            }
        }
    }

    public static void Copy(string folder, string target)
    {
        Directory.CreateDirectory(target);
        foreach (var path in In(folder))
        {
            File.Copy(path, Path.Combine(target, Path.GetFileName(path)), overwrite: true);
        }
    }

    internal static Problem ToProblem(string path, JsonException error) =>
        new(path, (int)(error.LineNumber ?? 0) + 1, (int)(error.BytePositionInLine ?? 0) + 1, error.Message);

    private static void NoteAssets(Type kind, SourceNode? root, AssetList assets)
    {
        foreach (var property in kind.GetProperties())
        {
            if (property.GetCustomAttribute<AssetAttribute>() is { } asset
                && root?[JsonNamingPolicy.CamelCase.ConvertName(property.Name)] is { Kind: SourceKind.Text, Text.Length: > 0 } path)
            {
                assets.Add(asset.Kind, path);
            }
        }
    }

    internal static IEnumerable<string> In(string folder) =>
        Directory.Exists(folder) ? Directory.EnumerateFiles(folder, "*.json").Order(StringComparer.Ordinal) : [];
}
