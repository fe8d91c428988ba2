using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;
using Kesh.Engine.Audio.Synthesis;
using Kesh.Engine.Clips;
using Kesh.Runtime;

namespace Kesh.Engine.Audio;

/// <summary>
/// A sound that is described as text. It has layers that change over time, such as tones, noises and struck objects, or
/// a score that a band plays. The README in the sounds folder explains how to write one.
/// </summary>
public sealed partial class SoundRecipe
{
    private const float LongestSeconds = 180f;

    /// <summary>
    /// Samples per second of a short sound. Loops, which are long, use <see cref="MusicRate"/>: they sound a little
    /// duller and need less memory.
    /// </summary>
    private const int SoundRate = 44100;
    private const int MusicRate = 32000;

    private static readonly JsonSerializerOptions Options = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        Converters = { new JsonStringEnumConverter(), new CurveConverter() },
    };

    private readonly Written _written;
    private readonly Dictionary<string, SoundLayer[]> _instruments;
    private readonly List<Note> _notes = [];
    private readonly float _seconds;

    private SoundRecipe(Written written, Dictionary<string, SoundLayer[]> instruments)
    {
        (_written, _instruments) = (written, instruments);
        foreach (var layer in written.Layers)
        {
            _seconds = Math.Max(_seconds, layer.At + NoteMaker.SecondsOf(layer, 0f));
        }

        if (written.Score is { } score)
        {
            (_notes, var length) = ScoreReader.Read(score);
            _seconds = Math.Max(_seconds, length);
            KeepPlayers(score);
            foreach (var player in score.Band.Values.Where(player => !instruments.ContainsKey(player.Instrument)))
            {
                throw new FormatException($"there is no instrument \"{player.Instrument}\"");
            }
        }

        if (_seconds is 0f or > LongestSeconds)
        {
            throw new FormatException(_seconds == 0f ? "has neither \"layers\" nor a \"score\"" : $"lasts longer than {LongestSeconds} seconds");
        }
    }

    /// <summary>Number of takes: slightly different versions of the sound that are played in turn.</summary>
    public int Takes => _written.Takes;

    /// <summary>Returns the names of all recipes of the game.</summary>
    public static IEnumerable<string> NamesOfAll()
    {
        var folder = AssetFolder.Path("sounds");
        return Directory.EnumerateFiles(folder, "*.json", SearchOption.AllDirectories)
            .Select(file => Path.ChangeExtension(Path.GetRelativePath(folder, file), null).Replace('\\', '/'))
            .Where(name => name != SoundWorkshop.Instruments)
            .Order(StringComparer.Ordinal);
    }

    /// <summary>Returns the name of the recipe whose score this one uses, or null.</summary>
    public static string? FindScoreOf(string text) => ScoreOfPattern().Match(text) is { Success: true } found ? found.Groups[1].Value : null;

    /// <summary>Returns all takes of one of the game's sounds.</summary>
    /// <exception cref="FormatException">The recipe or recording is invalid. The message says why.</exception>
    public static AudioClip[] MakeAll(string name) => new SoundWorkshop().Make(name);

    /// <param name="text">Text of the recipe.</param>
    /// <param name="instruments">Text of the file with the instruments for scores.</param>
    /// <param name="getRecipe">
    /// Returns the text of another recipe by its name. Needed only if the recipe uses the score of another one.
    /// </param>
    /// <exception cref="FormatException">The recipe is invalid. The message says why.</exception>
    public static SoundRecipe Read(string text, string instruments = "{}", Func<string, string>? getRecipe = null)
    {
        try
        {
            var written = JsonSerializer.Deserialize<Written>(text, Options)!;
            if (written.ScoreOf != "")
            {
                var other = JsonSerializer.Deserialize<Written>(getRecipe!(written.ScoreOf), Options)!;
                written = written with { Score = other.Score ?? throw new FormatException($"\"{written.ScoreOf}\" has no score") };
            }

            return new SoundRecipe(written, JsonSerializer.Deserialize<Dictionary<string, SoundLayer[]>>(instruments, Options)!);
        }
        catch (JsonException error)
        {
            throw new FormatException(error.Message, error);
        }
    }

    /// <param name="name">Name of the new clip.</param>
    /// <param name="take">Number of the take, from 0.</param>
    public AudioClip Render(string name, int take = 0)
    {
        var isLoop = _written.Loop;
        var rate = isLoop ? MusicRate : SoundRate;
        var frames = (int)(_seconds * rate);
        var tail = isLoop || _notes.Count > 0 || _written.Room > 0f ? (int)(rate * (_notes.Count > 0 ? 2.5f : Room.Seconds)) : 0;
        using var desk = new MixingDesk(frames + tail, rate);
        var vary = take == 0 ? 1f : MathF.Pow(2f, (new Random(take).NextSingle() - 0.5f) * 2f * _written.Vary / 12f);
        for (var i = 0; i < _written.Layers.Length; i++)
        {
            var layer = _written.Layers[i];
            desk.Add(layer, NoteMaker.Play(layer, vary, 0f, rate, (take * 100) + i + 1), layer.At, 1f, layer.Pan, _written.Room);
        }

        desk.Play(_notes, _instruments);
        var samples = desk.Finish(isLoop ? frames : null, _written.Loudness);
        return new AudioClip(name, samples, 2, rate);
    }

    /// <summary>
    /// Removes the notes of all musicians whom the recipe doesn't name. Without any names, the whole band is heard. The
    /// length of the piece stays the same.
    /// </summary>
    private void KeepPlayers(Score score)
    {
        if (_written.Players == "")
        {
            return;
        }

        var players = _written.Players.Split(' ').Select(name =>
            score.Band.GetValueOrDefault(name) ?? throw new FormatException($"\"{name}\" isn't in the band")).ToList();
        _notes.RemoveAll(note => !players.Exists(player => ReferenceEquals(player, note.Player)));
    }

    [GeneratedRegex("\"scoreOf\": *\"([^\"]+)\"")]
    private static partial Regex ScoreOfPattern();

    private sealed record Written
    {
        public bool Loop { get; init; }

        /// <summary>Perceived loudness in decibels.</summary>
        public float Loudness { get; init; } = -20f;

        public float Room { get; init; }

        public int Takes { get; init; } = 1;

        /// <summary>Maximum difference in pitch between the first take and the others, in semitones.</summary>
        public float Vary { get; init; } = 0.5f;

        public SoundLayer[] Layers { get; init; } = [];

        public Score? Score { get; init; }

        /// <summary>
        /// Name of another recipe whose score to play, such as "music/battle"; empty to use the recipe's own.
        /// </summary>
        public string ScoreOf { get; init; } = "";

        /// <summary>Names of the band's musicians to hear, separated by spaces; empty for the whole band.</summary>
        public string Players { get; init; } = "";
    }
}
