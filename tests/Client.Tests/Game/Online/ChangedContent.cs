using System.Security.Cryptography;
using Kesh.Core.Amf3;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Changes settings in a copy of the game's content, such as the number of rounds.</summary>
internal static class ChangedContent
{
    private static readonly string[] Settings = ["all/gameSettings.amf", "all/coreSettings.amf"];

    /// <summary>Copies the game's content into a new folder and changes settings there.</summary>
    public static void Write(string folder, params IEnumerable<(string Setting, int Value)> changes)
    {
        Copy(CompleteContent.Folder, folder);
        Change(folder, changes);
    }

    public static void Copy(string from, string to)
    {
        foreach (var file in Directory.EnumerateFiles(from, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(to, Path.GetRelativePath(from, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
    }

    /// <summary>
    /// Returns the languages of the content in a folder. Templates with texts are in a folder for each language.
    /// </summary>
    public static List<string> GetLanguages(string folder) =>
    [
        .. Directory.EnumerateFiles(folder, "config_*.amf").Select(static file => Path.GetFileNameWithoutExtension(file)["config_".Length..])
            .Order(StringComparer.Ordinal),
    ];

    /// <summary>
    /// Changes settings in a folder that already contains the content. Also updates the checksums, so that games notice
    /// the change.
    /// </summary>
    public static void Change(string folder, params IEnumerable<(string Setting, int Value)> changes)
    {
        foreach (var group in changes.GroupBy(change => Array.Find(Settings, file => Read(folder, file).ContainsKey(change.Setting))))
        {
            var file = group.Key ?? throw new ArgumentException($"There is no setting {group.First().Setting}");
            Change(folder, file, settings =>
            {
                foreach (var (setting, value) in group)
                {
                    settings[setting] = value;
                }
            });
        }
    }

    /// <summary>
    /// Changes a template in the same way. One that contains texts, such as "en/quests.amf", is changed in all
    /// languages, because the server may read any of them.
    /// </summary>
    public static void Change(string folder, string file, Action<Amf> edit)
    {
        var files = file.StartsWith("en/", StringComparison.Ordinal) ? GetLanguages(folder).ConvertAll(language => language + file[2..]) : [file];
        foreach (var path in files)
        {
            var template = Read(folder, path);
            edit(template);
            Replace(folder, path, template.Encode());
        }
    }

    /// <summary>Returns the conditions of a record that is only for players of this league and higher ones.</summary>
    public static Amf IsFromLeague(int league)
    {
        var restriction = new Amf { ["conditions"] = Amf.NewArray(), ["checkType"] = "and" };
        restriction["conditions"].Add(new Amf { ["condition"] = new Amf { ["choice"] = "league", ["min"] = league, ["max"] = -1 } });
        var conditions = Amf.NewArray();
        conditions.Add(restriction);
        return conditions;
    }

    private static Amf Read(string folder, string file) => Amf.Decode(File.ReadAllBytes(Path.Combine(folder, file)));

    private static void Replace(string folder, string file, byte[] bytes)
    {
        File.WriteAllBytes(Path.Combine(folder, file), bytes);
        foreach (var path in Directory.EnumerateFiles(folder, "config_*.amf"))
        {
            var manifest = Read(folder, Path.GetFileName(path));
            if (manifest["templates"].ContainsKey(file))
            {
                manifest["templates"][file]["md5"] = Convert.ToHexStringLower(MD5.HashData(bytes));
                File.WriteAllBytes(path, manifest.Encode());
            }
        }
    }
}
