namespace Kesh.Engine.Audio.Synthesis;

/// <summary>Mixes the layers and notes of a sound, and adds the echo of a room.</summary>
internal sealed class MixingDesk(int frames, int rate) : IDisposable
{
    /// <summary>
    /// Level below which samples count as silence. Silence at the end of a sound is cut off, except in loops.
    /// </summary>
    private const float Silence = 0.0004f;

    /// <summary>
    /// Loudness to which all instruments are brought before they are mixed, in decibels. The loudness of the finished
    /// sound doesn't depend on it.
    /// </summary>
    private const float NoteLoudness = -20f;

    private readonly SampleBuffer _output = new(frames * 2);
    private readonly SampleBuffer _room = new(frames);
    private bool _isRoomHeard;

    public void Add(SoundLayer layer, float[] sound, float at, float volume, float pan, float room)
    {
        if (layer.Detune > 0f)
        {
            // Add the sound as two voices, one further left and one further right. The second is played a little
            // faster, which makes it higher.
            Add(sound, at, volume * 0.7f, pan - 0.5f, room, 1.0);
            Add(sound, at + 0.004f, volume * 0.7f, pan + 0.5f, room, Math.Pow(2, layer.Detune / 1200));
        }
        else
        {
            Add(sound, at, volume, pan, room, 1.0);
        }
    }

    /// <summary>
    /// Adds each note at its time. A note that is repeated uses up to two different versions, because a single one
    /// would sound mechanical.
    /// </summary>
    /// <exception cref="FormatException">An instrument is invalid. The message says why.</exception>
    public void Play(List<Note> notes, Dictionary<string, SoundLayer[]> instruments)
    {
        var heard = notes.Select((note, i) => (Note: note, Key: (note.Player.Instrument, note.Pitch, MathF.Round(note.Held * 20f), i & 1))).ToList();
        var keys = heard.Select(n => n.Key).Distinct().ToArray();
        var made = new float[keys.Length][][];
        try
        {
            Parallel.For(0, keys.Length, new ParallelOptions { MaxDegreeOfParallelism = Math.Max(Environment.ProcessorCount / 2, 1) }, i =>
            {
                var (instrument, pitch, held, seed) = keys[i];
                made[i] = [.. instruments[instrument].Select((layer, l) => NoteMaker.Play(layer, pitch, held / 20f, rate, (seed * 10) + l + 1))];
            });
        }
        catch (AggregateException error) when (error.InnerException is FormatException fault)
        {
            throw new FormatException(fault.Message, error);
        }

        var places = keys.Select((key, i) => (key, i)).ToDictionary(entry => entry.key, entry => entry.i);
        var gains = keys.Select((key, i) => (key.Instrument, i)).DistinctBy(entry => entry.Instrument)
            .ToDictionary(entry => entry.Instrument, entry => GainOf(instruments[entry.Instrument], made[entry.i]));
        foreach (var (note, key) in heard)
        {
            var (layers, sounds) = (instruments[key.Instrument], made[places[key]]);
            for (var l = 0; l < layers.Length; l++)
            {
                Add(
                    layers[l],
                    sounds[l],
                    note.At + layers[l].At,
                    note.Player.Volume * note.Force * gains[key.Instrument],
                    note.Player.Pan + layers[l].Pan,
                    note.Player.Room);
            }
        }
    }

    /// <summary>Returns the finished sound. It can't be used any more after <see cref="Dispose"/>.</summary>
    /// <param name="loop">
    /// Length of a loop in frames (samples per channel). Sounds that last longer, such as the echo, continue at the
    /// loop's beginning. Null for a sound that doesn't repeat.
    /// </param>
    /// <param name="loudness">Perceived loudness in decibels.</param>
    public ReadOnlySpan<float> Finish(int? loop, float loudness)
    {
        if (_isRoomHeard)
        {
            Room.Add(_room, _output, rate);
        }

        var output = _output.Samples;
        var result = output;
        if (loop is { } length)
        {
            result = output[..(length * 2)];
            for (var i = result.Length; i < output.Length; i++)
            {
                result[i % result.Length] += output[i];
            }
        }
        else
        {
            var end = output.LastIndexOfAnyExceptInRange(-Silence, Silence) / 2 * 2;
            result = output[..Math.Min(Math.Max(end + 2, 2), output.Length)];
        }

        TakeOutRumble(result, isLoop: loop != null);
        Loudness.Set(result, rate, loudness);
        return result;
    }

    public void Dispose()
    {
        _output.Dispose();
        _room.Dispose();
    }

    /// <summary>
    /// Returns the factor that makes an instrument as loud as the others, so that a volume in the score means the same
    /// for all of them.
    /// </summary>
    private float GainOf(SoundLayer[] layers, float[][] note)
    {
        var both = new float[(int)(note.Select((sound, l) => sound.Length + (layers[l].At * rate)).Max() + 1) * 2];
        for (var l = 0; l < note.Length; l++)
        {
            var start = (int)(layers[l].At * rate);
            for (var i = 0; i < note[l].Length; i++)
            {
                both[(start + i) * 2] += note[l][i];
                both[((start + i) * 2) + 1] += note[l][i];
            }
        }

        return MathF.Pow(10f, (NoteLoudness - Loudness.Measure(both, rate)) / 20f);
    }

    /// <summary>
    /// Removes tones that are too low to hear, because they would limit how loud the audible tones can be.
    /// </summary>
    private void TakeOutRumble(Span<float> samples, bool isLoop)
    {
        var share = 1f - MathF.Exp(-MathF.Tau * 28f / rate);
        for (var ear = 0; ear < 2; ear++)
        {
            var low = 0f;
            for (var round = isLoop ? 0 : 1; round < 2; round++)
            {
                for (var i = ear; i < samples.Length; i += 2)
                {
                    low += (samples[i] - low) * share;
                    if (round == 1)
                    {
                        samples[i] -= low;
                    }
                }
            }
        }
    }

    private void Add(float[] sound, float at, float volume, float pan, float room, double speed)
    {
        var angle = (Math.Clamp(pan, -1f, 1f) + 1f) * MathF.PI / 4f;
        var (right, left) = MathF.SinCos(angle);
        (left, right) = (left * volume * 1.41f, right * volume * 1.41f);
        _isRoomHeard |= room > 0f;
        var start = (int)(at * rate);
        var count = Math.Min((int)((sound.Length - 1) / speed), frames - start);
        var output = _output.Samples;
        var echoing = _room.Samples;
        for (var i = 0; i < count; i++)
        {
            var sample = sound[i];
            if (speed != 1.0)
            {
                var place = i * speed;
                var index = (int)place;
                sample = float.Lerp(sound[index], sound[index + 1], (float)(place - index));
            }

            output[(start + i) * 2] += sample * left;
            output[((start + i) * 2) + 1] += sample * right;
            echoing[start + i] += sample * volume * room;
        }
    }
}
