/*
 * Checks how voices sound on a device that is filled outside the frame loop. Tests change voices
 * on their own thread and hand the changes over with a step of the loop, while the simulated
 * device collects what it is given. The music is a constant level, so a gap or a half-applied
 * frame shows as a sample other than 0.5. Collected samples are read only after the engine's
 * output is removed, which closes the device.
 */
using Kesh.Engine.Audio;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Engine.Tests.Audio;

/// <summary>Plays on a simulated device, which another thread fills as fast as it can.</summary>
public sealed class BackgroundOutputTests : IDisposable
{
    private const int Rate = 44100;

    /// <summary>Ends a test that would otherwise wait forever.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromMinutes(2);

    private readonly FrameLoop _loop = new();
    private readonly Device _device = new();
    private readonly AudioEngine _engine;

    public BackgroundOutputTests()
    {
        _engine = new AudioEngine(_loop);
        _engine.Output = new BackgroundOutput(_engine, _device);
    }

    public void Dispose()
    {
        _engine.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void Music_has_no_gap_while_a_frame_takes_seconds()
    {
        Loop(0.5f);
        // No other step follows, so the more than 220,500 frames awaited next must come while the
        // loop stands still, as if one frame took five seconds.
        _loop.Step(0.016);
        Assert.True(SpinWait.SpinUntil(() => _device.Written > 5 * Rate, Patience));
        AssertConstant();
    }

    /// <summary>
    /// One sound becomes louder by as much as the other becomes quieter. Their sum would change if the device played a
    /// part of a frame's changes.
    /// </summary>
    [Fact]
    public void All_changes_of_a_frame_are_heard_together_and_every_sound_ends()
    {
        var (first, second) = (Loop(0.5f), Loop(0.5f));
        var silence = new AudioClip("silence", new float[300], 1, Rate);
        var others = Enumerable.Range(0, 20).Select(_ => _engine.CreateVoice()).ToList();
        for (var frame = 0; _device.Written < 5 * Rate; frame++)
        {
            // The volumes run through 0, 0.25, 0.5, 0.75 and 1 and add up to 1, so the two clips
            // of 0.5 together give 0.5. If only the first one's change from 0.25 to 0.5 arrived,
            // the sum would be 0.625.
            first.Volume = frame % 5 / 4f;
            second.Volume = 1f - first.Volume;
            // 7, 3 and 11 share no factor with 20, so each pick can reach every voice. In every
            // fifth frame all three pick the same voice, which is then started, moved and stopped
            // at once.
            var other = others[frame * 7 % others.Count];
            other.Clip = silence;
            other.IsPaused = frame % 3 == 0;
            other.Play();
            other.Play();
            others[frame * 3 % others.Count].Position = 0.003f;
            others[frame * 11 % others.Count].Stop();
            _loop.Step(0.016);
        }

        // Every third frame left its voice paused. A paused sound doesn't reach its end, so the
        // wait below would run out.
        others.ForEach(static voice => voice.IsPaused = false);
        Assert.True(SpinWait.SpinUntil(
            () =>
            {
                _loop.Step(0.016);
                return !others.Exists(static voice => voice.IsPlaying);
            },
            Patience));
        AssertConstant();
    }

    [Fact]
    public void The_device_is_closed_only_when_nothing_is_written_to_it_any_more()
    {
        for (var i = 0; i < 50; i++)
        {
            var device = new Device();
            _engine.Output = new BackgroundOutput(_engine, device);
            _loop.Step(0.016);
            SpinWait.SpinUntil(() => device.Written > i * 100, Patience);
            _engine.Output = null;
            Assert.Equal((true, false), (device.IsClosed, device.WasUsedAfterClosing));
        }
    }

    [Fact]
    public void A_failure_is_reported_on_the_main_thread_and_the_sounds_continue_silently()
    {
        using var log = new CapturedLog();
        var threads = new List<Thread>();
        var voice = Loop(0.5f);
        _device.IsBroken = true;
        _loop.Step(0.016);
        _engine.OutputChanged += () => threads.Add(Thread.CurrentThread);
        Assert.True(SpinWait.SpinUntil(
            () =>
            {
                _loop.Step(0.016);
                return threads.Count > 0;
            },
            Patience));
        _loop.Step(0.5);
        Assert.Equal([Thread.CurrentThread], threads);
        Assert.Single(log.Lines);
        Assert.True(_device.IsClosed);
        // Only the half second after the loss may count. One more step of 0.016 would give 0.516,
        // which rounds to 0.52 and fails.
        Assert.Equal(0.5f, voice.Position, 2);
    }

    private Voice Loop(float level)
    {
        var samples = new float[Rate];
        Array.Fill(samples, level);
        var voice = _engine.CreateVoice();
        voice.Clip = new AudioClip("constant", samples, 1, Rate);
        voice.IsLooping = true;
        voice.Play();
        return voice;
    }

    private void AssertConstant()
    {
        // This comes first because the other thread adds to Heard, a plain list. The range
        // includes the first sample, so silence or a fade at the start fails too.
        _engine.Output = null;
        Assert.InRange(_device.Heard.Min(), 0.499f, 0.501f);
        Assert.InRange(_device.Heard.Max(), 0.499f, 0.501f);
    }

    private sealed class Device : IAudioOutput
    {
        private int _written;
        private bool _isBroken;

        /// <summary>The left ear's samples. Read it only when the device is closed.</summary>
        public List<float> Heard { get; } = new(10 * Rate);

        public int Written => Volatile.Read(ref _written);

        public bool IsBroken
        {
            set => Volatile.Write(ref _isBroken, value);
        }

        public bool IsClosed { get; private set; }

        public bool WasUsedAfterClosing { get; private set; }

        public int SampleRate => Rate;

        public int GetWantedFrames() => Volatile.Read(ref _isBroken) ? throw new InvalidOperationException("unplugged") : 4000;

        public void Write(ReadOnlySpan<float> samples)
        {
            WasUsedAfterClosing |= IsClosed;
            for (var i = 0; i < samples.Length; i += 2)
            {
                Heard.Add(samples[i]);
            }

            // Published only after the samples are added. It counts frames, because one of each
            // left and right pair is kept.
            Volatile.Write(ref _written, Heard.Count);
        }

        public void Dispose() => IsClosed = true;
    }
}
