namespace Kesh.Engine.Audio;

/// <summary>
/// Fills another output on a thread of its own. Sounds are heard sooner this way, and long frames leave no gap. The
/// voices still belong to the main thread, and each frame's changes are heard together.
/// </summary>
public sealed class BackgroundOutput(AudioEngine engine, IAudioOutput output) : IAudioOutput
{
    /// <summary>Maximum number of sound frames that are mixed and written at a time. They last 6 ms.</summary>
    public const int BlockFrames = 256;

    /// <summary>Time between two looks at the output, in milliseconds.</summary>
    internal const int Pause = 4;

    private readonly float[] _block = new float[BlockFrames * 2];
    private readonly ManualResetEvent _ending = new(false);
    private Thread? _thread;
    private volatile Exception? _error;

    public int SampleRate => output.SampleRate;

    /// <summary>
    /// Returns 0, because the main thread needn't write anything. Throws if the other output has failed.
    /// </summary>
    public int GetWantedFrames()
    {
        if (_error is { } error)
        {
            throw new InvalidOperationException("The sound can't be mixed any more", error);
        }

        // Start only now, because the engine has closed its previous output by then. Two must never mix at once.
        if (_thread == null)
        {
            _thread = new Thread(Run) { Name = "Sound", IsBackground = true, Priority = ThreadPriority.Highest };
            _thread.Start();
        }

        return 0;
    }

    public void Write(ReadOnlySpan<float> samples) =>
        throw new NotSupportedException("The sound's own thread writes it.");

    public void Dispose()
    {
        _ending.Set();
        _thread?.Join();
        _ending.Dispose();
        output.Dispose();
    }

    private void Run()
    {
        try
        {
            do
            {
                for (var wanted = output.GetWantedFrames(); wanted > 0; wanted -= BlockFrames)
                {
                    var block = _block.AsSpan(0, Math.Min(wanted, BlockFrames) * 2);
                    engine.Stream.Mix(block);
                    output.Write(block);
                }
            }
            while (!_ending.WaitOne(Pause));
        }
        catch (Exception error)
        {
            _error = error;
        }
    }
}
