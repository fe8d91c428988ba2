/*
 * Checks that the game finds, loses and changes sound devices without disturbing the voices. Time
 * is simulated: Run steps the loop at 60 frames a second, and the output reads the same loop's
 * clock, so minutes of retries pass without waiting. The fake device list decides what an opening
 * yields and counts the attempts, and each fake device keeps the left samples it gets. Tests
 * compare the music's position with the time run and then look at what the device heard.
 */
using Kesh.Engine.Audio;
using Kesh.Runtime;

namespace Kesh.Engine.Tests.Audio;

/// <summary>Connects and removes sound devices while music plays.</summary>
public sealed class DefaultOutputTests : IDisposable
{
    private const int Rate = DefaultOutput.Rate;
    private const int FrameRate = 60;

    private readonly FrameLoop _loop = new();
    private readonly Devices _devices = new();
    private readonly AudioEngine _engine;
    private readonly Voice _music;

    public DefaultOutputTests()
    {
        _engine = new AudioEngine(_loop);
        _engine.Output = new DefaultOutput(_engine, () => _loop.Clock.RealTime, _devices);
        // The clip outlasts the longest test, which runs 301 seconds, so the music never ends and
        // its position can be compared with the time run.
        _music = Play(400f);
    }

    public void Dispose()
    {
        _engine.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void The_game_is_heard_when_a_device_comes_later_although_the_system_does_not_report_it()
    {
        var effect = Play(0.5f);
        Run(6);
        Assert.Equal(2, _devices.Attempts);
        Run(234);
        // The pauses between attempts must grow. At the pace of the first six seconds, two
        // attempts each, there would be about 80 by now.
        Assert.InRange(_devices.Attempts, 6, 8);
        Assert.False(effect.IsPlaying);
        Assert.Equal(240f, _music.Position, 0.5f);

        // HasChanged stays false, so only a routine retry can find this device. It has to come
        // within the next 61 seconds.
        var device = _devices.Default = new Device();
        Run(61);
        AssertHeard(device);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Music_goes_on_when_its_device_is_gone_and_is_heard_on_the_next_one(bool isReported)
    {
        var first = _devices.Default = new Device();
        Run(1);
        AssertHeard(first);
        var attempts = _devices.Attempts;

        // Some systems report the loss. Others only stop taking sound.
        _devices.Default = null;
        (first.IsGone, first.IsStopped) = (isReported, !isReported);
        var effect = Play(0.5f);
        Run(3);
        Assert.False(effect.IsPlaying);
        Assert.Equal(4f, _music.Position, 0.4f);
        Assert.InRange(_devices.Attempts - attempts, 0, 1);

        var second = _devices.Default = new Device();
        _devices.HasChanged = true;
        Run(1);
        // The old device must be closed in both cases, also when it never threw and only stopped
        // asking for frames.
        Assert.True(first.IsClosed);
        AssertHeard(second);
    }

    /// <summary>Some devices open, but stop at once, for example because another program uses them.</summary>
    [Fact]
    public void A_device_that_fails_each_time_is_rarely_opened_again()
    {
        _devices.Default = new Device { IsGone = true };
        Run(240);
        // The limits are the same as with no device at all, so an opening that succeeds but fails
        // at once must not bring back the short pauses.
        Assert.InRange(_devices.Attempts, 6, 8);
        Assert.Equal(240f, _music.Position, 0.5f);
    }

    [Fact]
    public void The_sound_moves_to_a_new_default_device_without_a_pause_while_it_opens()
    {
        var speakers = _devices.Default = new Device();
        Run(1);
        _devices.Slow = new TaskCompletionSource<IAudioOutput?>();
        _devices.HasChanged = true;
        Run(1);
        var heard = speakers.Heard.Count;
        Run(1);
        // A second is 60 frames, so 3 percent allows for one missing frame, but not for two.
        Assert.InRange(speakers.Heard.Count - heard, Rate * 0.97f, Rate * 1.03f);

        var headphones = new Device();
        _devices.Slow.SetResult(headphones);
        _devices.Slow = null;
        Run(1);
        Assert.True(speakers.IsClosed);
        AssertHeard(headphones);
        // One attempt was for the speakers and one for the change. The open request must not be
        // repeated while it is pending.
        Assert.Equal(2, _devices.Attempts);
    }

    private Voice Play(float seconds)
    {
        var samples = new float[(int)(seconds * Rate)];
        Array.Fill(samples, 0.5f);
        var voice = _engine.CreateVoice();
        voice.Clip = new AudioClip("constant", samples, 1, Rate);
        voice.Play();
        return voice;
    }

    private void Run(float seconds)
    {
        for (var i = 0; i < seconds * FrameRate; i++)
        {
            _loop.Step(1.0 / FrameRate);
        }
    }

    /// <summary>Checks that the device plays only the music, and that it began without a click.</summary>
    private static void AssertHeard(Device device)
    {
        Assert.Equal(0.5f, device.Heard[^1], 3);
        // Effects have the level 0.5 too. One that was still playing, or was started again on the
        // new device, would raise the sum to 1.
        Assert.InRange(device.Heard.Max(), 0f, 0.501f);
        // The added 0 makes the first sample count as a step from silence. Starting at 0.5 would
        // be a jump of 0.5; a rise to that level has to take at least 50 samples.
        Assert.InRange(device.Heard.Prepend(0f).Zip(device.Heard, static (a, b) => Math.Abs(a - b)).Max(), 0f, 0.01f);
    }

    private sealed class Devices : IAudioDevices
    {
        public Device? Default { get; set; }

        /// <summary>If it isn't null, the next device opens only when this has a result.</summary>
        public TaskCompletionSource<IAudioOutput?>? Slow { get; set; }

        public int Attempts { get; private set; }

        public bool HasChanged { get; set; }

        public Task<IAudioOutput?> Open()
        {
            Attempts++;
            return Slow?.Task ?? Task.FromResult<IAudioOutput?>(Default);
        }

        public bool TakeChange()
        {
            // Reading resets the flag, so one change is reported once.
            var hasChanged = HasChanged;
            HasChanged = false;
            return hasChanged;
        }

        public void Dispose()
        {
        }
    }

    private sealed class Device : IAudioOutput
    {
        public List<float> Heard { get; } = [];

        public bool IsGone { get; set; }

        public bool IsStopped { get; set; }

        public bool IsClosed { get; private set; }

        public int SampleRate => Rate;

        public int GetWantedFrames() => IsGone ? throw new IOException("gone") : IsStopped ? 0 : Rate / FrameRate;

        public void Write(ReadOnlySpan<float> samples)
        {
            for (var i = 0; i < samples.Length; i += 2)
            {
                Heard.Add(samples[i]);
            }
        }

        public void Dispose() => IsClosed = true;
    }
}
