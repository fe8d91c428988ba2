using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;
using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>
/// Creates sounds from their recipes. The finished sounds can be kept on disk as WAV files, so that later sessions
/// needn't create them again.
/// </summary>
internal sealed class SoundWorkshop
{
    /// <summary>
    /// Version of the sounds on disk. Increase it when a change of the code makes recipes sound different.
    /// </summary>
    private const int Format = 1;

    /// <summary>Name of the file with the instruments for scores. It isn't a sound.</summary>
    public const string Instruments = "instruments";

    /// <summary>
    /// Two sounds can be created at the same time, so that a long piece of music doesn't delay short effects.
    /// </summary>
    private readonly SemaphoreSlim _benches = new(2);

    /// <summary>Folder for finished sounds; null to keep none.</summary>
    public string? CacheFolder { get; set; }

    /// <summary>
    /// Returns a clip at once and loads its sound in the background. The clip is silent until that is done. If loading
    /// fails, it stays silent and an error is logged.
    /// </summary>
    public AudioClip Order(string name)
    {
        var clip = new AudioClip(name);
        MakeAsync(clip).Forget($"#sound# The sound {name}");
        return clip;
    }

    /// <exception cref="FormatException">The recipe or recording is invalid. The message says why.</exception>
    public AudioClip[] Make(string name)
    {
        var path = AssetFolder.Path("sounds", name);
        if (!File.Exists(path + ".json"))
        {
            return [WavReader.Read(name, File.ReadAllBytes(path + ".wav"))];
        }

        var text = File.ReadAllText(path + ".json");
        var instruments = text.Contains("\"score", StringComparison.Ordinal) ? ReadRecipe(Instruments) : "{}";
        var key = KeyOf(text, instruments + (SoundRecipe.FindScoreOf(text) is { } other ? ReadRecipe(other) : ""));
        if (ReadKept(name, key) is { } kept)
        {
            return kept;
        }

        var recipe = SoundRecipe.Read(text, instruments, ReadRecipe);
        var takes = new AudioClip[recipe.Takes];
        for (var i = 0; i < takes.Length; i++)
        {
            takes[i] = recipe.Render(name, i);
        }

        // Use the samples on disk from now on, so that those in memory can be freed.
        Keep(name, key, takes);
        return ReadKept(name, key) ?? takes;
    }

    private static string ReadRecipe(string name) => File.ReadAllText(AssetFolder.Path("sounds", name + ".json"));

    private static string KeyOf(string text, string instruments) => Convert.ToHexStringLower(
        SHA256.HashData(Encoding.UTF8.GetBytes($"{Format}\n{text}\n{instruments}")).AsSpan(0, 8));

    private static string Flat(string name) => name.Replace('/', '.');

    private async Task MakeAsync(AudioClip clip)
    {
        await _benches.WaitAsync().ConfigureAwait(false);
        try
        {
            clip.Finish(await Task.Run(() => Make(clip.Name)).ConfigureAwait(false));
        }
        catch (Exception error)
        {
            clip.Finish([AudioClip.Silence(clip.Name)]);
            if (error is not (FormatException or IOException or UnauthorizedAccessException))
            {
                throw;
            }

            Log.Error($"#sound# Can't load the sound {AssetFolder.Path("sounds", clip.Name)}: {error.Message}");
        }
        finally
        {
            _benches.Release();
        }
    }

    private AudioClip[]? ReadKept(string name, string key)
    {
        if (CacheFolder == null || !Directory.Exists(CacheFolder))
        {
            return null;
        }

        try
        {
            var files = Directory.GetFiles(CacheFolder, $"{Flat(name)}-{key}-*.wav").Order(StringComparer.Ordinal).ToArray();
            return files.Length == 0 || !files[0].EndsWith("-0.wav", StringComparison.Ordinal) || !files.All(IsWhole)
                ? null
                : [.. files.Select(file => WavReader.Read(name, MappedFile.Open(file)))];
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or FormatException)
        {
            return null;
        }
    }

    /// <summary>
    /// Whether a WAV file is as long as its header says. It can be shorter if the power failed soon after the sound was
    /// made.
    /// </summary>
    /// <remarks>Doesn't map the file, because Windows can't replace a mapped file.</remarks>
    private static bool IsWhole(string path)
    {
        using var file = File.OpenHandle(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete);
        Span<byte> start = stackalloc byte[8];
        return RandomAccess.Read(file, start, 0) == start.Length
            && BinaryPrimitives.ReadUInt32LittleEndian(start[4..]) + start.Length == RandomAccess.GetLength(file);
    }

    private void Keep(string name, string key, AudioClip[] takes)
    {
        if (CacheFolder == null)
        {
            return;
        }

        try
        {
            Directory.CreateDirectory(CacheFolder);
            DiskRoom.Leave(CacheFolder);

            // The question marks stand for any key. A star would also delete other sounds, such as hit-metal for hit.
            foreach (var old in Directory.GetFiles(CacheFolder, $"{Flat(name)}-{new string('?', key.Length)}-*.wav*"))
            {
                if (old.EndsWith(".wav", StringComparison.Ordinal) || !ProcessMark.IsAlive(Path.GetExtension(old).TrimStart('.')))
                {
                    // On Windows, this fails if another game uses the sound. The next change of the sound deletes it.
                    _ = PatientFile.TryDelete(old);
                }
            }

            // Write the first take last. If it exists, the other takes do too, so the next session can use all of them.
            // Each process writes to a file of its own, because another one may already use the finished file: it would
            // crash if that became shorter.
            for (var i = takes.Length - 1; i >= 0; i--)
            {
                var path = Path.Combine(CacheFolder, $"{Flat(name)}-{key}-{i}.wav");
                var unfinished = $"{path}.{ProcessMark.Own}";
                using (var file = File.Create(unfinished))
                {
                    WavWriter.Write(takes[i], file);
                }

                PatientFile.Move(unfinished, path);
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"#sound# The sound {name} can't be kept: {error.Message}");
        }
    }
}
