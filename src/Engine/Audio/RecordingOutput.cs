using System.Globalization;

namespace Kesh.Engine.Audio;

/// <summary>
/// Passes the mix on to another output and writes it into a WAV file. A text file beside it lists which sound started
/// when.
/// </summary>
public sealed class RecordingOutput : IAudioOutput
{
    private readonly AudioEngine _engine;
    private readonly IAudioOutput _output;
    private readonly FileStream _file;
    private readonly StreamWriter _list;
    private long _frames;
    private int _bent;

    /// <exception cref="IOException">
    /// The file can't be created, for example because another program uses it.
    /// </exception>
    public RecordingOutput(AudioEngine engine, IAudioOutput output, string path)
    {
        _engine = engine;
        _output = output;
        _file = File.Create(path);
        _list = new StreamWriter(Path.ChangeExtension(path, ".txt"));
        WavWriter.WriteHeader(_file, 2, SampleRate, 0);
        foreach (var voice in engine.Playing)
        {
            Note(voice);
        }

        engine.Started += Note;
    }

    public int SampleRate => _output.SampleRate;

    public int GetWantedFrames() => _output.GetWantedFrames();

    public void Write(ReadOnlySpan<float> samples)
    {
        _output.Write(samples);
        Span<byte> bytes = stackalloc byte[sizeof(short)];
        foreach (var sample in samples)
        {
            _bent += MathF.Abs(sample) > SoundStream.FreeLevel ? 1 : 0;
            BitConverter.TryWriteBytes(bytes, (short)(sample * short.MaxValue));
            _file.Write(bytes);
        }

        Volatile.Write(ref _frames, _frames + (samples.Length / 2));
    }

    public void Dispose()
    {
        _engine.Started -= Note;
        _file.Position = 0;
        WavWriter.WriteHeader(_file, 2, SampleRate, (int)(_frames * 2 * sizeof(short)));
        _file.Dispose();
        _list.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{Seconds:0.00} end; samples bent by the limiter: {_bent}"));
        _list.Dispose();
        _output.Dispose();
    }

    private double Seconds => Volatile.Read(ref _frames) / (double)SampleRate;

    private void Note(Voice voice) =>
        _list.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{Seconds:0.00} {voice.Clip?.Name}"));
}
