using System.Security.Cryptography;
using Kesh.Core.Amf3;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>The game's content with other rules, such as fewer rounds.</summary>
internal static class ChangedContent
{
    private const string Settings = "all/gameSettings.amf";

    /// <summary>Puts all files into a new folder. Games notice by the sums of the manifests that something has changed.</summary>
    public static void Write(string folder, params IEnumerable<(string Setting, int Value)> changes)
    {
        var packed = Path.Combine(System.AppContext.BaseDirectory, "content");
        foreach (var file in Directory.EnumerateFiles(packed, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(folder, Path.GetRelativePath(packed, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }

        var settings = Amf.Decode(File.ReadAllBytes(Path.Combine(folder, Settings)));
        foreach (var (setting, value) in changes)
        {
            Assert.True(settings.ContainsKey(setting), setting);
            settings[setting] = value;
        }

        var bytes = settings.Encode();
        File.WriteAllBytes(Path.Combine(folder, Settings), bytes);
        foreach (var file in Directory.EnumerateFiles(folder, "config_*.amf"))
        {
            var manifest = Amf.Decode(File.ReadAllBytes(file));
            manifest["templates"][Settings]["md5"] = Convert.ToHexStringLower(MD5.HashData(bytes));
            File.WriteAllBytes(file, manifest.Encode());
        }
    }
}
