/*
 * The tests play generated clips through an AudioEngine and check the samples that arrive in a
 * fake output, or the state of the voices. Each step of the frame loop makes the engine ask the
 * output how many frames it wants, mix that many and write them, so Record sets this number before
 * it steps. Most clips hold one constant value, which lets a test read loudness, start and end
 * straight from the samples. Further tests let SoundWorkshop make real sounds and check the files
 * that it keeps in a temporary folder.
 */
using System.Numerics;
using Kesh.Engine.Audio;
using Kesh.Engine.Clips;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Audio;

public sealed class AudioEngineTests : IDisposable
{
    /// <summary>
    /// At 1000 samples a second, one sample is one millisecond, so a time such as 0.037 s is simply
    /// index 37.
    /// </summary>
    private const int Rate = 1000;

    private readonly FrameLoop _loop = new();
    private readonly Recorder _output = new();
    private readonly AudioEngine _engine;

    public AudioEngineTests() => _engine = new AudioEngine(_loop, _output);

    public void Dispose()
    {
        // The engine works on the loop, so it is closed while the loop still exists.
        _engine.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void A_delayed_sound_begins_exactly_on_its_sample_and_ends_by_itself()
    {
        var voice = Voice(Constant(0.5f, 0.1f));
        voice.Play(delay: 0.037f);
        Record(0.2);

        // The delay takes 37 samples and the clip has 100, so the sound fills the indexes 37 to
        // 136.
        Assert.Equal(37, _output.Left.FindIndex(s => s != 0));
        Assert.Equal(137, _output.Left.FindLastIndex(s => s != 0) + 1);
        Assert.All(_output.Left[37..137], s => Assert.Equal(0.5f, s, 4));
        Assert.False(voice.IsPlaying);
    }

    [Fact]
    public void A_delayed_sound_begins_on_time_although_its_clip_is_loaded_during_the_delay()
    {
        var clip = new AudioClip("late");
        Voice(clip).Play(delay: 0.5f);
        Record(0.4);
        // The clip arrives after 0.4 s of a delay of 0.5 s. The start must still fall on sample
        // 500, so the delay has to run while the clip is missing.
        clip.Finish([Constant(0.5f, 0.1f)]);
        Record(0.2);

        Assert.Equal(500, _output.Left.FindIndex(s => s != 0));
    }

    [Fact]
    public void A_voice_obeys_its_pitch_loop_pause_and_position()
    {
        var voice = Voice(Constant(0.5f, 0.1f));
        voice.Pitch = 2f;
        voice.IsLooping = true;
        voice.Play();
        Record(0.12);
        // At double pitch, 0.12 s of output uses 0.24 s of the clip. The clip is 0.1 s long, so it
        // has gone round twice and stands at 0.04.
        Assert.Equal(0.04f, voice.Position, 3);

        voice.IsPaused = true;
        Record(0.5);
        Assert.Equal((0.04f, true), (MathF.Round(voice.Position, 3), voice.IsPlaying));
        voice.IsPaused = false;
        voice.IsLooping = false;
        // From 0.09 there is 0.01 s of the clip left, which lasts 5 ms at double pitch. The voice
        // must still play after 4 ms and have ended after 6.
        voice.Position = 0.09f;
        Record(0.004);
        Assert.True(voice.IsPlaying);
        Record(0.002);
        Assert.False(voice.IsPlaying);
    }

    [Fact]
    public void Groups_mute_and_distance_change_the_loudness()
    {
        var voice = Voice(Constant(0.5f, 100f));
        voice.Group = _engine.Mixer.Effects;
        voice.Play();
        Assert.Equal((0.5f, 0.5f), Loudness());
        // The volumes are in decibels: -20 is a tenth of the amplitude, so 0.5 becomes 0.05. At
        // -80 the group is silent.
        _engine.Mixer.SetFloat("SfxVolume", -20f);
        Assert.Equal((0.05f, 0.05f), Loudness());
        _engine.Mixer.SetFloat("SfxVolume", -80f);
        Assert.Equal((0f, 0f), Loudness());
        _engine.Mixer.SetFloat("SfxVolume", 0f);
        // The voice belongs to the effects, so the muted music must not influence the values
        // below.
        _engine.Mixer.SetFloat("MusicVolume", -80f);

        voice.Space = new SoundSpace { RollOff = RollOff.Linear, MinDistance = 1, MaxDistance = 11, Blend = Curve.Parse("0:1") };
        _engine.ListenerPlace = new Vector2(5, 5);
        // The distance is 6, halfway between 1 and 11, so linear roll-off leaves half of 0.5.
        // Straight above the listener both ears hear the same; at the same distance to the right,
        // only the right ear hears it.
        voice.Place = new Vector2(5, 11);
        Assert.Equal((0.25f, 0.25f), Loudness());
        voice.Place = new Vector2(11, 5);
        Assert.Equal((0f, 0.25f), Loudness());
        voice.IsMuted = true;
        Assert.Equal((0f, 0f), Loudness());
    }

    [Fact]
    public void A_sound_far_beyond_its_maximum_distance_is_heard_in_the_near_ear_only()
    {
        var space = new SoundSpace { MinDistance = 1, MaxDistance = 10, Blend = Curve.Parse("0:1") };
        // The loudness falls as minimum over distance, but only until the maximum distance: 1 / 10
        // = 0.1, and not 1 / 30. Hear takes the place relative to the listener, so x = 30 is to
        // the right.
        Assert.Equal(new Vector2(0f, 0.1f), space.Hear(new Vector2(30, 0)));
    }

    [Fact]
    public void A_stopped_sound_fades_out_without_a_click()
    {
        var voice = Voice(Constant(0.5f, 100f));
        voice.Play();
        Record(0.1);
        voice.Stop();
        Record(1);

        // This compares each sample with the one before it. Going from 0.5 to 0 in steps below
        // 0.01 takes more than 50 samples, so a sudden cut fails.
        var steps = _output.Left.Skip(1).Zip(_output.Left, (a, b) => MathF.Abs(a - b));
        Assert.True(steps.Max() < 0.01f);
        Assert.Equal(0f, _output.Left[^1]);
    }

    [Fact]
    public void A_paused_sound_that_is_stopped_stays_silent()
    {
        var voice = Voice(Constant(0.5f, 100f));
        voice.Play();
        Record(0.1);
        voice.IsPaused = true;
        Record(0.5);
        // Nothing is heard any more at this point, so the fade-out of a normal stop must not bring
        // the sound back.
        voice.Stop();
        Record(0.1);
        Assert.Equal(0f, _output.Left[^100..].Max());
    }

    [Fact]
    public void Music_that_is_kept_in_step_needs_few_corrections_although_it_is_mixed_between_the_frames()
    {
        var (music, drums) = (Voice(Constant(0.1f, 3f)), Voice(Constant(0.1f, 3f)));
        music.IsLooping = drums.IsLooping = true;
        music.Play();
        // A block holds 6 stereo frames. The inner loop mixes 1 to 5 blocks a frame, 3 on average,
        // which makes 18 ms of sound for every 16 ms of game time, in uneven portions.
        var (block, corrections) = (new float[12], 0);
        for (var frame = 0; frame < 1000; frame++)
        {
            if (frame == 100)
            {
                drums.Play();
            }

            // This is how a game would keep two tracks together: it moves the drums whenever they
            // are more than 2 ms off. The first correction is certain, since the drums start 100
            // frames late. Positions that jumped with each block would cause many more.
            if (frame >= 100 && MathF.Abs(drums.Position - music.Position) > 0.002f)
            {
                drums.Position = music.Position;
                corrections++;
            }

            _loop.Step(0.016);
            for (var i = 0; i <= frame * 7 % 5; i++)
            {
                _engine.Stream.Mix(block);
            }
        }

        Assert.InRange(corrections, 1, 4);
        Assert.Equal(music.Position, drums.Position, 3);
    }

    /// <summary>The result may only change if the game is meant to sound different.</summary>
    [Fact]
    public void The_same_frames_always_give_the_same_recording()
    {
        AudioClip[] clips = [Saw(700, 1), Saw(90, 2), Saw(2500, 1)];
        var voices = Enumerable.Range(0, 6).Select(_ => _engine.CreateVoice()).ToList();
        // All choices follow from the frame number, so every run plays, changes and stops the same
        // voices at the same times.
        for (var frame = 0; frame < 600; frame++)
        {
            var voice = voices[frame * 7 % voices.Count];
            if (frame % 5 == 0)
            {
                voice.Clip = clips[frame % clips.Length];
                voice.Pitch = frame % 4 == 0 ? 1.5f : 1f;
                voice.IsLooping = frame % 3 == 0;
                voice.Priority = frame % 11;
                voice.Play(delay: frame % 2 * 0.01f);
            }
            else if (frame % 17 == 0)
            {
                voice.Stop();
            }

            voices[frame % voices.Count].Volume = frame % 8 * 0.1f;
            Record(frame % 9 * 0.005);
        }

        // The checksum runs over the left and then the right channel in 16-bit steps and depends
        // on their order. The length is known too: nine frames record 0 to 40 samples, 180
        // together. 66 such rounds give 11,880, and the last six frames add 75, which makes
        // 11,955.
        var sum = _output.Left.Concat(_output.Right).Aggregate(17u, static (sum, sample) => (sum * 31) + (uint)(short)(sample * short.MaxValue));
        Assert.Equal((11955, 476132367u), (_output.Left.Count, sum));

        static AudioClip Saw(int frames, int channels) =>
            new("saw", [.. Enumerable.Range(0, frames * channels).Select(static i => ((i * 13 % 64) - 32) / 256f)], channels, Rate);
    }

    [Fact]
    public void Many_loud_sounds_stay_within_the_limit_and_the_most_important_ones_are_heard()
    {
        var important = Voice(Constant(-0.9f, 100f));
        // A lower number is more important. The 60 other voices are silent, so the level stays at
        // -0.9 only if they don't push this voice out.
        important.Priority = 0;
        important.Play();
        var crowd = Enumerable.Range(0, 60).Select(_ => Voice(Constant(0f, 0.5f))).ToList();
        crowd.ForEach(v => v.Play());
        Assert.Equal(-0.9f, Loudness().Left, 1);
        Record(0.6);
        // Every clip of the crowd is 0.5 s long and 0.8 s have passed. Voices that weren't heard
        // must have ended as well.
        Assert.All(crowd, v => Assert.False(v.IsPlaying));

        Enumerable.Range(0, 20).Select(_ => Voice(Constant(0.9f, 100f))).ToList().ForEach(v => v.Play());
        // Twenty voices of 0.9 and one of -0.9 add up to 17.1, which the limiter has to bring down
        // to 1 or less.
        Assert.InRange(Loudness().Left, 0.9f, 1f);
    }

    [Fact]
    public void Sounds_still_run_and_end_without_an_audio_device()
    {
        using var log = new CapturedLog();
        var changes = 0;
        _engine.OutputChanged += () => changes++;
        var voice = Voice(new AudioClip("second", new float[44100], 1, 44100));
        voice.Play();
        // From here on the output throws when it is asked for frames. The engine must report this
        // once, in the log and through the event, and not again in each frame.
        _output.IsBroken = true;
        _loop.Step(0.1);
        Assert.Single(log.Lines);
        Assert.Equal(1, changes);

        // Thirty frames of 1/60 s are half a second. Forty more take the voice past the end of its
        // clip, which lasts one second.
        for (var i = 0; i < 30; i++)
        {
            _loop.Step(1.0 / 60);
        }

        Assert.Equal(0.5f, voice.Position, 1);
        for (var i = 0; i < 40; i++)
        {
            _loop.Step(1.0 / 60);
        }

        Assert.False(voice.IsPlaying);
    }

    [Fact]
    public void A_sound_is_made_once_in_the_background_and_starts_when_it_is_ready()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            _engine.CacheFolder = folder;
            var clip = _engine.Clips.Get("ui/click");
            var voice = Voice(clip);
            voice.Play();
            // The loop isn't stepped while waiting, so the clip must become ready on another
            // thread and the voice must still be at its beginning.
            Assert.True(SpinWait.SpinUntil(() => clip.IsReady, TimeSpan.FromMinutes(2)));
            Assert.Equal(0f, voice.Position);
            Record(0.03);
            Assert.Contains(_output.Left, sample => sample != 0f);

            var kept = Directory.GetFiles(folder);
            Assert.Equal(3, kept.Length);
            var times = kept.Select(File.GetLastWriteTimeUtc).ToList();
            using var second = new AudioEngine(_loop, new Recorder()) { CacheFolder = folder };
            var again = second.Clips.Get("ui/click");
            Assert.True(SpinWait.SpinUntil(() => again.IsReady, TimeSpan.FromMinutes(2)));
            Assert.Equal(clip.Samples.ToArray(), again.Samples.ToArray());
            // Unchanged file times show that the second engine has read the files and not made the
            // sound again.
            Assert.Equal(times, kept.Select(File.GetLastWriteTimeUtc));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void A_sound_on_disk_equals_the_one_that_was_made_and_can_be_played_after_its_file_was_deleted()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var made = new SoundWorkshop().Make("ui/click");
            var workshop = new SoundWorkshop { CacheFolder = folder };
            // The first call makes the sound and writes it, and the second finds the files. Both
            // are compared with a sound made without any folder, and only after the files are
            // gone.
            var (first, second) = (workshop.Make("ui/click"), workshop.Make("ui/click"));
            foreach (var file in Directory.GetFiles(folder))
            {
                File.Delete(file);
            }

            foreach (var kept in (AudioClip[][])[first, second])
            {
                Assert.Equal(made.Select(Describe), kept.Select(Describe));
                Assert.Equal(made.Select(static take => take.Samples.ToArray()), kept.Select(static take => take.Samples.ToArray()));
            }
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }

        static (int Channels, int Rate, float Length) Describe(AudioClip take) => (take.Channels, take.SampleRate, take.Length);
    }

    [Fact]
    public void A_sound_whose_file_was_cut_off_is_made_again()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var workshop = new SoundWorkshop { CacheFolder = Path.Combine(folder, "whole") };
            var lengths = workshop.Make("ui/click").Select(static take => take.Length).ToList();

            // Damage copies, because the files themselves are in use.
            var files = Directory.GetFiles(workshop.CacheFolder).Order(StringComparer.Ordinal).ToList();
            workshop.CacheFolder = Directory.CreateDirectory(Path.Combine(folder, "damaged")).FullName;
            // The copies keep their names, because the workshop recognises a sound by them. Only
            // the last file is then cut in half, so one damaged file among good ones has to be
            // noticed.
            files.ForEach(file => File.Copy(file, Path.Combine(workshop.CacheFolder, Path.GetFileName(file))));
            using (var last = File.OpenWrite(Path.Combine(workshop.CacheFolder, Path.GetFileName(files[^1]))))
            {
                last.SetLength(last.Length / 2);
            }

            Assert.Equal(lengths, workshop.Make("ui/click").Select(static take => take.Length));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void An_unfinished_sound_of_another_game_stays_until_that_game_has_ended()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var path = Path.Combine(folder, "ui.tick-0123456789abcdef-0.wav");
            // The ending tells which process is writing the file. The first carries the mark of
            // this running process, the second one that belongs to no running game, and only the
            // second may be deleted.
            var (running, ended) = ($"{path}.{ProcessMark.Own}", $"{path}.{int.MaxValue}-0");
            File.WriteAllText(running, "");
            File.WriteAllText(ended, "");
            new SoundWorkshop { CacheFolder = folder }.Make("ui/tick");
            Assert.Equal((true, false), (File.Exists(running), File.Exists(ended)));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void A_new_version_of_a_sound_replaces_the_old_one_on_disk_but_no_sound_with_a_similar_name()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var old = Path.Combine(folder, "ui.tick-0123456789abcdef-0.wav");
            File.WriteAllText(old, "");
            var workshop = new SoundWorkshop { CacheFolder = folder };
            // This sound is made first so that its files exist when ui/tick cleans up. They also
            // begin with "ui.tick-", so deleting by that beginning alone would remove them.
            workshop.Make("ui/tick-last");
            var similar = Directory.GetFiles(folder, "ui.tick-last-*");
            workshop.Make("ui/tick");

            Assert.NotEmpty(similar);
            Assert.All(similar, file => Assert.True(File.Exists(file)));
            Assert.False(File.Exists(old));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void If_a_clip_is_not_ready_yet_music_waits_for_it_but_an_effect_is_skipped()
    {
        var making = new AudioClip("making");
        var (blow, music) = (Voice(making), Voice(making));
        music.IsLooping = true;
        blow.Play();
        music.Play();
        Record(0.2);
        // After 0.2 s an effect may still start late, but after 0.3 s it is given up. The looping
        // voice has no such limit and starts from the beginning once its clip is ready.
        Assert.True(blow.IsPlaying);
        Record(0.1);
        Assert.Equal((false, true), (blow.IsPlaying, music.IsPlaying));
        making.Finish([Constant(0.5f, 1f)]);
        Record(0.1);
        Assert.Equal(0.1f, music.Position, 3);
    }

    [Fact]
    public void A_recording_contains_everything_that_was_played_and_a_list_of_the_sounds()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var path = Path.Combine(folder, "game.wav");
            Voice(Constant(0f, 0.05f)).Play();
            _engine.Output = new RecordingOutput(_engine, new Recorder { Wanted = 100 }, path);
            _loop.Step(0.1);
            Voice(Constant(0.9f, 0.05f)).Play();
            _loop.Step(0.1);
            // Taking the output away completes the recording, so this must come before the files
            // are read.
            _engine.Output = null;

            var heard = WavReader.Read("game", File.ReadAllBytes(path));
            Assert.Equal((200, 2, Rate), (heard.FrameCount, heard.Channels, heard.SampleRate));
            Assert.All(heard.Samples[..200].ToArray(), static sample => Assert.Equal(0, sample));
            // Samples alternate between left and right. The second step begins at frame 100, which
            // is index 200, and its sound lasts 50 frames, which is 100 values. These are also the
            // 100 samples that the limiter is said to have bent.
            Assert.All(heard.Samples[200..300].ToArray(), sample => Assert.InRange(sample, 28000, 32767));
            Assert.Equal(
                ["0.00 constant", "0.10 constant", "0.20 end; samples bent by the limiter: 100"],
                File.ReadAllLines(Path.ChangeExtension(path, ".txt")));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void Mixing_allocates_nothing()
    {
        foreach (var _ in Enumerable.Range(0, 40))
        {
            var voice = Voice(Constant(0.1f, 0.3f));
            voice.IsLooping = true;
            voice.Play();
        }

        // The buffer is created outside the measured action. It holds 1000 stereo frames, so every
        // clip of 300 samples starts over several times during one mix, and that must not allocate
        // either.
        var buffer = new float[2000];
        Assert.Equal(0, Allocations.OfSteady(() => _engine.Mix(buffer)));
    }

    private static AudioClip Constant(float value, float seconds) =>
        new("constant", [.. Enumerable.Repeat(value, (int)(seconds * Rate))], 1, Rate);

    private Voice Voice(AudioClip clip)
    {
        var voice = _engine.CreateVoice();
        voice.Clip = clip;
        return voice;
    }

    /// <summary>
    /// The output asks for exactly as many frames as the step lasts, so sound and game time advance
    /// together. Rounding keeps a product such as 3.9999 from losing a sample. The number stays set
    /// for later steps.
    /// </summary>
    private void Record(double seconds)
    {
        _output.Wanted = (int)Math.Round(seconds * Rate);
        _loop.Step(seconds);
    }

    /// <summary>Returns the loudness of both channels after changes have had time to settle.</summary>
    private (float Left, float Right) Loudness()
    {
        Record(0.1);
        Record(0.1);
        // The clips are constant, so the last sample is the clip's value times the voice's
        // loudness in that ear.
        return (MathF.Round(_output.Left[^1], 4), MathF.Round(_output.Right[^1], 4));
    }

    private sealed class Recorder : IAudioOutput
    {
        public List<float> Left { get; } = [];

        public List<float> Right { get; } = [];

        public int Wanted { get; set; }

        public bool IsBroken { get; set; }

        public int SampleRate => Rate;

        /// <summary>
        /// The exception imitates a device that disappears while the game is running.
        /// </summary>
        public int GetWantedFrames() => IsBroken ? throw new InvalidOperationException("unplugged") : Wanted;

        public void Write(ReadOnlySpan<float> samples)
        {
            // Left and right samples alternate, so each pair is one frame.
            for (var i = 0; i < samples.Length; i += 2)
            {
                Left.Add(samples[i]);
                Right.Add(samples[i + 1]);
            }
        }

        public void Dispose()
        {
        }
    }
}
