using System.Numerics;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Kesh.Engine.Drawing;
using Kesh.Runtime;
using Microsoft.Win32.SafeHandles;
using Svg.Skia;

namespace Kesh.Engine.Art;

/// <summary>
/// Keeps finished sheets of pictures on disk, so that they needn't be drawn at every start. The file names contain a
/// hash of what the pixels depend on, such as the drawings, the scale and the version of the SVG library.
/// </summary>
internal sealed partial class ArtCache(string folder)
{
    /// <summary>
    /// Version number of the files' format. Increase it when the format or the way of drawing changes, so that older
    /// files are ignored.
    /// </summary>
    private const int Format = 8;

    private const string Extension = ".art";

    /// <summary>
    /// Maximum number of files to keep for each group of pictures. A group has a file for each scale and for each
    /// version of its drawings.
    /// </summary>
    private const int KeptFiles = 4;

    /// <param name="artFolder">
    /// The drawings' folder. Its location doesn't affect the key, so that copies of the game can share their files.
    /// </param>
    public static string KeyOf(string artFolder, IEnumerable<string> drawings, float scale)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        Add($"{Format} {scale:R} {typeof(SKSvg).Assembly.GetName().Version}");
        foreach (var path in drawings)
        {
            Add($"{Path.GetRelativePath(artFolder, path)} {File.Exists(Path.ChangeExtension(path, ".skel.json"))}");
            var drawing = File.ReadAllBytes(path);
            hash.AppendData(drawing);
            foreach (var shown in ShownBy(path, drawing))
            {
                hash.AppendData(File.ReadAllBytes(shown));
            }
        }

        return Convert.ToHexStringLower(hash.GetHashAndReset().AsSpan(0, 16));

        void Add(string text) => hash.AppendData(Encoding.UTF8.GetBytes(text));
    }

    public bool Has(string group, string key) => File.Exists(FileOf(group, key));

    /// <summary>
    /// Returns null if there is no file for the key, or if it is damaged. The pixels stay in the file until they are
    /// needed.
    /// </summary>
    public List<ArtSheet>? Read(string group, string key)
    {
        SafeFileHandle? file = null;
        try
        {
            // Other processes may replace or delete the file while this one still needs it.
            file = File.OpenHandle(FileOf(group, key), FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
            if (ReadSheets(file) is { } sheets)
            {
                return sheets;
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException or FormatException)
        {
            // The file is missing or damaged.
        }

        file?.Dispose();
        return null;
    }

    /// <exception cref="IOException">The disk is nearly full, or another input or output error occurred.</exception>
    public void Write(string group, string key, List<ArtSheet> sheets)
    {
        Directory.CreateDirectory(folder);
        DiskRoom.Leave(folder);
        var path = FileOf(group, key);
        var unfinished = $"{path}.{ProcessMark.Own}";
        var buffer = new byte[1 << 16];
        using (var file = new FileStream(unfinished, FileMode.Create, FileAccess.Write, FileShare.None, 1 << 16))
        using (var writer = new BinaryWriter(file))
        {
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

                for (var at = 0L; at < sheet.Pixels.Length; at += buffer.Length)
                {
                    var part = buffer.AsSpan(0, (int)Math.Min(buffer.Length, sheet.Pixels.Length - at));
                    sheet.Pixels.Read(at, part);
                    writer.Write(part);
                }
            }
        }

        PatientFile.Move(unfinished, path);
        RemoveOld(group);
    }

    private static List<ArtSheet>? ReadSheets(SafeFileHandle file)
    {
        // Closing this stream doesn't close the file.
        using var stream = new FileStream(new SafeFileHandle(file.DangerousGetHandle(), ownsHandle: false), FileAccess.Read, 1 << 16);
        using var reader = new BinaryReader(stream);
        var sheets = new List<ArtSheet>();
        for (var left = Bounded(reader.ReadInt32(), 64); left > 0; left--)
        {
            var (width, height) = (Bounded(reader.ReadInt32(), PageSpace.LargestPage), Bounded(reader.ReadInt32(), PageSpace.LargestPage));
            var entries = new ArtEntry[Bounded(reader.ReadInt32(), 1 << 20)];
            for (var i = 0; i < entries.Length; i++)
            {
                entries[i] = new ArtEntry(
                    reader.ReadString(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(), reader.ReadInt32(),
                    new Vector2(reader.ReadSingle(), reader.ReadSingle()), new Vector2(reader.ReadSingle(), reader.ReadSingle()));
            }

            var pixels = new PixelFile(file, stream.Position, width * height * 4L);
            sheets.Add(new ArtSheet(width, height, pixels, entries));
            pixels.Skim(stream);
        }

        return stream.Position == stream.Length ? sheets : null;
    }

    private void RemoveOld(string group)
    {
        var files = new DirectoryInfo(folder).GetFiles($"{NameOf(group)}.*").ToLookup(static f => f.Extension == Extension);
        var left = files[false].Where(static f => !ProcessMark.IsAlive(f.Extension.TrimStart('.')));
        foreach (var old in files[true].OrderByDescending(static f => f.LastWriteTimeUtc).Skip(KeptFiles).Concat(left))
        {
            // If another program has the file open, the next change of the group deletes it.
            _ = PatientFile.TryDelete(old.FullName);
        }
    }

    /// <summary>
    /// Returns the paths of the drawings that a drawing shows inside itself. For example, a portrait shows the drawing
    /// of its unit.
    /// </summary>
    private static IEnumerable<string> ShownBy(string path, byte[] drawing) =>
        drawing.AsSpan().IndexOf("<image"u8) < 0
            ? []
            : ImageLink().Matches(Encoding.UTF8.GetString(drawing))
                .Select(m => Path.Combine(Path.GetDirectoryName(path)!, m.Groups[1].Value)).Where(File.Exists);

    [GeneratedRegex("<image[^>]*\\shref=\"([^\"]+\\.svg)\"")]
    private static partial Regex ImageLink();

    private static int Bounded(int number, int most) =>
        number >= 0 && number <= most ? number : throw new InvalidDataException();

    private static string NameOf(string group) => group.Length > 0 ? group : "pictures";

    private string FileOf(string group, string key) => Path.Combine(folder, $"{NameOf(group)}.{key}{Extension}");
}
