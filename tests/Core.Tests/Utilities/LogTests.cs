/*
 * Counts how often an interpolated argument is evaluated, because a skipped line must not cost its
 * formatting.
 */
using Kesh.Runtime;

namespace Kesh.Core.Utilities;

public class LogTests
{
    [Fact]
    public void An_info_line_is_only_formatted_if_a_sink_takes_it()
    {
        var written = 0;
        using (Log.AddSink(static (_, _) => { }, LogLevel.Warning))
        {
            Log.Info($"{Write()}");
            Assert.Equal(0, written);
            // This sink takes the info line, so Write runs now, and once.
            using var console = Log.AddSink((_, line) => Assert.Equal("a 1", line));
            Log.Info($"a {Write()}");
            Assert.Equal(1, written);
        }

        int Write() => ++written;
    }
}
