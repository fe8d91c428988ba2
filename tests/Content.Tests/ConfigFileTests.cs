/*
 * Checks how manifests of content files decide which copy of a file to use, which copies to delete
 * or download again, and how damage in a folder of packed content is reported. Manifest turns
 * pairs of path and hash into JSON, passes it through Data.Of and Encode, and gives the bytes to
 * ConfigFile, so the tests read manifests in their encoded form. xUnit creates the class anew for
 * each case, so each case has a temporary folder of its own. Tests that need real hashes compute
 * them with Md5Utils, while the others use plain words.
 */
using Kesh.Content.Store;
using Kesh.Core.Text;

namespace Kesh.Content.Tests;

public sealed class ConfigFileTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("kesh").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Theory]
    [InlineData("old", null, null, FilePlace.Internal, "old")]
    [InlineData("old", "old", null, FilePlace.Internal, "old")]
    [InlineData("old", "new", null, FilePlace.External, "new")]
    [InlineData("old", "new", "newest", FilePlace.External, "new")]
    [InlineData("old", "new", "old", FilePlace.Internal, "old")]
    public void The_packaged_copy_is_used_unless_a_downloaded_one_is_more_recent(
        string packagedHash, string? keptHash, string? remoteHash, FilePlace place, string hash)
    {
        var packaged = Manifest(FilePlace.Internal, ("cards.amf", packagedHash));
        // The kept manifest lists bots.amf, which the packaged one lacks, so Mark must also bring
        // over entries that only the kept one has. Without a kept hash, the second entry is named
        // tips.amf, so that there is no kept entry for cards at all.
        var kept = Manifest(FilePlace.External, ("bots.amf", "b"), (keptHash is null ? "tips.amf" : "cards.amf", keptHash ?? ""));
        packaged.Mark(kept, remoteHash is null ? null : Manifest(FilePlace.Remote, ("cards.amf", remoteHash)));

        var cards = packaged.GetTemplate("cards")!;
        Assert.Equal((place, hash), (cards.Place, cards.Hash));
        Assert.Equal(FilePlace.External, packaged.GetTemplate("bots")?.Place);
    }

    [Fact]
    public void A_damaged_copy_is_deleted_and_downloaded_again()
    {
        File.WriteAllText(Path.Combine(_folder, "cards.amf"), "good");
        File.WriteAllText(Path.Combine(_folder, "bots.amf"), "spoilt");
        // The hash expected for bots.amf is that of "bots", but the file holds "spoilt", so only
        // this copy fails the comparison.
        var (good, bots) = (Md5Utils.GetMd5("good"u8.ToArray()), Md5Utils.GetMd5("bots"u8.ToArray()));
        var remote = Manifest(FilePlace.Remote, ("cards.amf", good), ("bots.amf", bots));
        var kept = Manifest(FilePlace.External, ("cards.amf", good), ("bots.amf", bots));

        Assert.True(kept.RemoveOldFiles(remote, _folder));
        Assert.Equal(["cards.amf"], Directory.GetFiles(_folder).Select(Path.GetFileName));
        Assert.Equal("good"u8.ToArray(), kept.GetTemplate("cards")!.FileBinary);

        var diff = kept.Diff(remote);
        Assert.Equal("bots", Assert.Single(diff).Name);
        kept.Add(diff);
        Assert.Empty(kept.Diff(remote));
    }

    [Fact]
    public void A_missing_copy_is_downloaded_again()
    {
        var remote = Manifest(FilePlace.Remote, ("cards.amf", "new"), ("bots.amf", "same"));
        var packaged = Manifest(FilePlace.Internal, ("cards.amf", "old"), ("bots.amf", "same"));
        var kept = Manifest(FilePlace.External, ("cards.amf", "new"), ("bots.amf", "same"));
        // The folder is empty, so there is nothing to delete and the result is false. The kept
        // entries must go all the same: otherwise Mark would take "new" for cards, and Diff would
        // find nothing to download.
        Assert.False(kept.RemoveOldFiles(remote, _folder));
        packaged.Mark(kept, remote);
        Assert.Equal("cards", Assert.Single(packaged.Diff(remote)).Name);
    }

    /// <summary>Files may be damaged or missing if the game's folder was copied only in part.</summary>
    [Theory]
    [InlineData("config_en.amf")]
    [InlineData("config_ru.amf")]
    [InlineData("cards.amf")]
    public void Damaged_files_of_the_packed_content_are_reported(string name)
    {
        File.WriteAllText(Path.Combine(_folder, "cards.amf"), "good");
        foreach (var manifest in new[] { "config_en.amf", "config_ru.amf" })
        {
            Manifest(FilePlace.Internal, ("cards.amf", Md5Utils.GetMd5("good"u8.ToArray()))).Save(Path.Combine(_folder, manifest));
        }

        Assert.Null(PackedContent.FindDamage(_folder));
        var file = Path.Combine(_folder, name);
        var bytes = File.ReadAllBytes(file);
        // For cards.amf these are "go", four zero bytes and an empty file. The good bytes were
        // read before the loop, so the damage doesn't add up from one round to the next.
        foreach (var damaged in new[] { bytes[..^2], new byte[bytes.Length], [] })
        {
            File.WriteAllBytes(file, damaged);
            Assert.StartsWith(file, PackedContent.FindDamage(_folder), StringComparison.Ordinal);
        }
    }

    [Fact]
    public void Missing_packed_content_is_reported()
    {
        Assert.Contains("config_en.amf", PackedContent.FindDamage(_folder), StringComparison.Ordinal);
        Manifest(FilePlace.Internal, ("cards.amf", "hash")).Save(Path.Combine(_folder, "config_en.amf"));
        Assert.Contains("cards.amf is missing", PackedContent.FindDamage(_folder), StringComparison.Ordinal);
    }

    [Fact]
    public void Unreadable_packed_content_is_reported()
    {
        var file = Path.Combine(_folder, "cards.amf");
        Manifest(FilePlace.Internal, ("cards.amf", "hash")).Save(Path.Combine(_folder, "config_en.amf"));
        // FileMode.Create makes the file exist, so it isn't merely missing, and FileShare.None
        // makes other attempts to open it fail until the stream is closed at the end of the
        // method, before Dispose deletes the folder.
        using var locked = new FileStream(file, FileMode.Create, FileAccess.Write, FileShare.None);
        Assert.Contains(file, PackedContent.FindDamage(_folder), StringComparison.Ordinal);
    }

    [Fact]
    public void A_manifest_cannot_refer_to_files_outside_its_folder()
    {
        var file = Manifest(FilePlace.Remote, ("../cards.amf", "a"), ("sub/bots.amf", "b")).Files;
        Assert.Null(file[0].GetFullPath(_folder));
        Assert.Equal(Path.Combine(_folder, "sub", "bots.amf"), file[1].GetFullPath(_folder));
    }

    private static ConfigFile Manifest(FilePlace place, params (string Path, string Hash)[] files)
    {
        // Path and hash are inserted without escaping, so they must not contain quotes or
        // backslashes. For ("cards.amf", "old") this gives "cards.amf": {"md5": "old"}.
        var entries = files.Select(file => $$""" "{{file.Path}}": {"md5": "{{file.Hash}}"}""");
        return new ConfigFile(Data.Of("{\"templates\": {" + string.Join(',', entries) + "}}").Encode(), place);
    }
}
