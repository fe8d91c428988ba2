using Kesh.Runtime;

namespace Kesh.Testing;

/// <summary>
/// Keeps the log lines that this thread writes, so that a test can read them and the output stays clean.
/// </summary>
public sealed class CapturedLog : IDisposable
{
    private readonly IDisposable _sink;

    public CapturedLog()
    {
        var thread = Environment.CurrentManagedThreadId;
        _sink = Log.AddSink((_, line) =>
        {
            if (Environment.CurrentManagedThreadId == thread)
            {
                Lines.Add(line);
            }
        });
    }

    public List<string> Lines { get; } = [];

    public void Dispose() => _sink.Dispose();
}
