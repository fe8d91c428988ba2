using System.Numerics;
using System.Security.Cryptography;
using System.Text;
using Kesh.Runtime;
using Svg.Skia;

namespace Kesh.Engine.Art;

/// <summary>
/// Keeps finished sheets of pictures on disk, so that they needn't be drawn at every start. The file names contain a
/// hash of what the pixels depend on, such as the drawings, the scale and the version of the SVG library.
/// </summary>
internal sealed class ArtCache(string folder)
{
    /// <summary>
    /// Contains the version number of the files' format. Increase it when the format or the way of drawing changes, so
    /// that older files are deleted.
    /// </summary>
    private const string Extension = ".10.art";

    /// <summary>
    /// Number of files to keep for each group of pictures when another file is written. A group has a file for each
    /// scale and for each version of its drawings.
    /// </summary>
    private const int KeptFiles = 4;

    /// <param name="artFolder">
    /// The drawings' folder. Its location doesn't affect the key, so that copies of the game can share their files.
    /// </param>
    public static string KeyOf(string artFolder, IEnumerable<string> drawings, float scale)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        Add($"{scale:R} {typeof(SKSvg).Assembly.GetName().Version}");
        foreach (var path in drawings)
        {
            Add($"{Path.GetRelativePath(artFolder, path)} {File.Exists(Path.ChangeExtension(path, ".skel.json"))}");
            try
            {
                Add(DrawingText.Read(path, isChecked: false));
            }
            catch (Exception error) when (error is FormatException or IOException or UnauthorizedAccessException)
            {
                // No kept file is right for a drawing that can't be read. The error is logged when it is drawn.
                Add($"{Guid.NewGuid()}");
            }
        }

        return Convert.ToHexStringLower(hash.GetHashAndReset().AsSpan(0, 16));

        void Add(string text) => hash.AppendData(Encoding.UTF8.GetBytes(text));
    }

    public bool Has(string group, string key) => File.Exists(FileOf(group, key));

    /// <summary>Returns null if there is no file for the key, or if it is damaged.</summary>
    public List<ArtSheet>? Read(string group, string key)
    {
        try
        {
            // Other processes may replace or delete the file meanwhile.
            using var file = new FileStream(FileOf(group, key), FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
            var hash = new byte[SHA256.HashSizeInBytes];
            file.ReadExactly(hash);

            // The sizes in the file can be trusted after this.
            if (!SHA256.HashData(file).SequenceEqual(hash))
            {
                return null;
            }

            file.Position = hash.Length;
            return ReadSheets(file);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }

    /// <param name="sheets">Sheets with compressed pixels.</param>
    /// <exception cref="IOException">The disk is nearly full, or another input or output error occurred.</exception>
    public void Write(string group, string key, List<ArtSheet> sheets)
    {
        Directory.CreateDirectory(folder);
        RemoveOld();
        DiskRoom.Leave(folder);
        var path = FileOf(group, key);
        var unfinished = $"{path}.{ProcessMark.Own}";
        try
        {
            using (var file = new FileStream(unfinished, FileMode.Create, FileAccess.ReadWrite, FileShare.None))
            {
                // The hash of the sheets comes first.
                file.Position = SHA256.HashSizeInBytes;
                WriteSheets(file, sheets);
                file.Position = SHA256.HashSizeInBytes;
                var hash = SHA256.HashData(file);
                file.Position = 0;
                file.Write(hash);
            }

            PatientFile.Move(unfinished, path);
        }
        catch
        {
            _ = PatientFile.TryDelete(unfinished);
            throw;
        }
    }

    private static void WriteSheets(Stream file, List<ArtSheet> sheets)
    {
        using var writer = new BinaryWriter(file, Encoding.UTF8, leaveOpen: true);
        writer.Write(sheets.Count);
        foreach (var sheet in sheets)
        {
            writer.Write(sheet.Width);
            writer.Write(sheet.Height);
            writer.Write(sheet.Entries.Length);
            foreach (var entry in sheet.Entries)
            {
                writer.Write(entry.Name);
                writer.Write(entry.X);
                writer.Write(entry.Y);
                writer.Write(entry.Width);
                writer.Write(entry.Height);
                writer.Write(entry.PieceMin.X);
                writer.Write(entry.PieceMin.Y);
                writer.Write(entry.PieceMax.X);
                writer.Write(entry.PieceMax.Y);
            }

            foreach (var block in sheet.Pixels.Blocks)
            {
                writer.Write(block.Length);
                writer.Write(block);
            }
        }
    }

    private static List<ArtSheet> ReadSheets(Stream file)
    {
        using var reader = new BinaryReader(file, Encoding.UTF8, leaveOpen: true);
        var sheets = new List<ArtSheet>();
        for (var left = reader.ReadInt32(); left > 0; left--)
        {
            var (width, height) = (reader.ReadInt32(), reader.ReadInt32());
            var entries = new ArtEntry[reader.ReadInt32()];
            for (var i = 0; i < entries.Length; i++)
            {
                entries[i] = new ArtEntry(
                    reader.ReadString(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(),
                    new Vector2(reader.ReadSingle(), reader.ReadSingle()), new Vector2(reader.ReadSingle(), reader.ReadSingle()));
            }

            var pixels = new PackedPixels(width, height);
            for (var i = 0; i < pixels.Blocks.Length; i++)
            {
                pixels.Blocks[i] = reader.ReadBytes(reader.ReadInt32());
            }

            sheets.Add(new ArtSheet(width, height, pixels, entries));
        }

        return sheets;
    }

    /// <summary>Deletes the oldest files of each group, and those that can't be used any more.</summary>
    private void RemoveOld()
    {
        var now = DateTime.UtcNow;
        foreach (var group in new DirectoryInfo(folder).GetFiles().GroupBy(static f => f.Name.Split('.')[0]))
        {
            var files = group.ToLookup(static f => f.Name.EndsWith(Extension, StringComparison.Ordinal));
            var left = files[false].Where(static f => !ProcessMark.IsAlive(f.Extension.TrimStart('.')));

            // Files from the future were written while the clock was wrong. Don't delete new ones instead of them.
            var newest = files[true].OrderBy(f => f.LastWriteTimeUtc > now).ThenByDescending(static f => f.LastWriteTimeUtc);
            foreach (var old in newest.Skip(KeptFiles).Concat(left))
            {
                // If another program has the file open, a later call deletes it.
                _ = PatientFile.TryDelete(old.FullName);
            }
        }
    }

    private static string NameOf(string group) => group.Length > 0 ? group : "pictures";

    private string FileOf(string group, string key) => Path.Combine(folder, $"{NameOf(group)}.{key}{Extension}");
}
