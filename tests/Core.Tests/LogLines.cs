using Kesh.Runtime;

namespace Kesh.Core;

/// <summary>The log's lines since this was made.</summary>
internal sealed class LogLines : List<string>, IDisposable
{
    private readonly IDisposable _sink;

    public LogLines() => _sink = Log.AddSink((level, line) => Add($"{level}: {line}"));

    public void Dispose() => _sink.Dispose();
}
