using System.Text.Json;
using System.Text.Json.Nodes;
using Kesh.Engine.Clips;

namespace Kesh.Engine.Audio;

/// <summary>
/// A sound written as text: tones and noises over each other, each with curves over its time, and tunes of notes.
/// </summary>
/// <example>
/// <code>
/// { "layers": [
///     { "wave": "square", "pitch": "0:880 0.1:220", "volume": "0:0.5~linear 0.15:0" },
///     { "wave": "noise", "at": 0.02, "tone": "0:8000 0.1:500", "volume": "0:0.3 0.1:0" },
///     { "wave": "triangle", "beat": 0.2, "notes": "c4 e4 g4 . c5+g4", "volume": "0:0.4 0.2:0" } ] }
/// </code>
/// "pitch" is in Hz. "tone" lets only what lies below so many Hz through. "notes" play the layer once for each beat:
/// "+" joins notes to a chord, "." is a rest, and pitch becomes a factor; long tunes are a list of lines. With
/// "loop": true beside the layers the sound is as long as its tunes, and what rings on does so at its beginning.
/// </example>
public static class SoundRecipe
{
    private const int Rate = 44100;
    private const float LongestSeconds = 120f;

    /// <summary>Curves are read once for so many samples and drawn straight between: far finer than an ear notices.</summary>
    private const int Stretch = 64;

    private static readonly HashSet<string> Names = ["wave", "pitch", "volume", "tone", "at", "beat", "notes"];

    /// <exception cref="FormatException">Says what is wrong.</exception>
    public static AudioClip Read(string name, string text)
    {
        try
        {
            var json = AuthoredJson.Parse(text);
            var layers = json["layers"] as JsonArray ?? throw new FormatException("has no \"layers\"");
            var isLoop = json["loop"]?.GetValue<bool>() ?? false;
            return Mix(name, isLoop, [.. layers.Select(l => ReadLayer(l as JsonObject ?? throw new FormatException("a layer should be { … }")))]);
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            throw new FormatException(error.Message, error);
        }
    }

    private static Layer ReadLayer(JsonObject json)
    {
        if (json.FirstOrDefault(p => !Names.Contains(p.Key)).Key is { } unknown)
        {
            throw new FormatException($"\"{unknown}\" means nothing here; there are {string.Join(", ", Names)}");
        }

        var notes = json["notes"] is JsonArray lines
            ? string.Join(' ', lines.Select(l => l?.GetValue<string>()))
            : json["notes"]?.GetValue<string>();
        return new Layer(
            Enum.TryParse<Wave>(json["wave"]?.GetValue<string>() ?? "sine", ignoreCase: true, out var wave)
                ? wave
                : throw new FormatException($"\"{json["wave"]}\" should be one of {string.Join(", ", Enum.GetNames<Wave>()).ToLowerInvariant()}"),
            Curve.Parse(json["pitch"]?.GetValue<string>() ?? (notes == null ? "0:440" : "0:1")),
            Curve.Parse(json["volume"]?.GetValue<string>() ?? "0:0.5 0.2:0"),
            json["tone"]?.GetValue<string>() is { } tone ? Curve.Parse(tone) : null,
            json["at"]?.GetValue<float>() ?? 0f,
            Math.Max(json["beat"]?.GetValue<float>() ?? 0.25f, 0.01f),
            notes == null ? null : [.. notes.Split([' ', '|'], StringSplitOptions.RemoveEmptyEntries).Select(ReadBeat)]);
    }

    private static float[] ReadBeat(string text) => text == "." ? [] : [.. text.Split('+').Select(ReadNote)];

    /// <summary>"a4" is 440 Hz; "#" after the letter raises and "b" lowers by half a tone.</summary>
    private static float ReadNote(string text)
    {
        var step = "c d ef g a b".IndexOf(text[0]);
        if (step < 0 || text.Length < 2 || !char.IsAsciiDigit(text[^1]) || text[1..^1] is not ("" or "#" or "b"))
        {
            throw new FormatException($"\"{text}\" should be a note such as c4, f#3 or bb2");
        }

        step += text[1..^1] switch { "#" => 1, "b" => -1, _ => 0 };
        return 440f * MathF.Pow(2f, ((text[^1] - '4') * 12 + step - 9) / 12f);
    }

    private static AudioClip Mix(string name, bool isLoop, Layer[] layers)
    {
        var seconds = layers.Select(l => l.End(isLoop)).DefaultIfEmpty().Max();
        if (seconds > LongestSeconds)
        {
            throw new FormatException($"lasts longer than {LongestSeconds} seconds");
        }

        var samples = new float[(int)(seconds * Rate)];
        foreach (var layer in layers)
        {
            if (layer.Beats == null)
            {
                layer.Add(samples, layer.At, 1f);
                continue;
            }

            for (var i = 0; i < layer.Beats.Length; i++)
            {
                foreach (var note in layer.Beats[i])
                {
                    layer.Add(samples, layer.At + (i * layer.Beat), note);
                }
            }
        }

        return new AudioClip(name, samples, 1, Rate);
    }

    private enum Wave { Sine, Triangle, Square, Saw, Noise }

    private sealed record Layer(
        Wave Wave, Curve Pitch, Curve Volume, Curve? Tone, float At, float Beat, float[][]? Beats)
    {
        public float End(bool isLoop) => Beats == null ? At + Volume.Length
            : isLoop ? Beats.Length * Beat
            : At + ((Beats.Length - 1) * Beat) + Volume.Length;

        public void Add(float[] samples, float at, float pitch)
        {
            // The same noise every time: a sound is as reproducible as a picture.
            var noise = new Random(1);
            var (phase, heard, start) = (0f, 0f, (int)(at * Rate));
            var count = (int)(Volume.Length * Rate);
            var volume = Volume.At(0f);
            for (var from = 0; from < count; from += Stretch)
            {
                var time = (float)from / Rate;
                var step = Pitch.At(time) * pitch / Rate;
                var passes = Tone == null ? 1f : 1f - MathF.Exp(-MathF.Tau * Tone.At(time) / Rate);
                var change = (Volume.At(time + ((float)Stretch / Rate)) - volume) / Stretch;
                for (var i = from; i < Math.Min(from + Stretch, count); i++)
                {
                    phase += step;
                    phase -= MathF.Floor(phase);
                    heard += (Sample(phase, noise) - heard) * passes;
                    volume += change;

                    // Only a loop is shorter than what rings in it.
                    samples[(start + i) % samples.Length] += heard * volume;
                }
            }
        }

        private float Sample(float phase, Random noise) => Wave switch
        {
            Wave.Triangle => 1f - (4f * MathF.Abs(((phase + 0.25f) % 1f) - 0.5f)),
            Wave.Square => phase < 0.5f ? 0.6f : -0.6f,
            Wave.Saw => (2f * phase) - 1f,
            Wave.Noise => (noise.NextSingle() * 2f) - 1f,
            _ => MathF.Sin(phase * MathF.Tau),
        };
    }
}
