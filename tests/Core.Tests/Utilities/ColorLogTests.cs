/*
 * Captures the log while ColorLogUtils writes, and compares the complete list of lines, so that an
 * unwanted line fails the test too.
 */
using Kesh.Core.Logging;
using Kesh.Testing;

namespace Kesh.Core.Utilities;

public class ColorLogTests
{
    [Fact]
    public void Coloured_lines_are_only_logged_on_request()
    {
        using var log = new CapturedLog();
        ColorLogUtils.CLogYel("silent");
        // Passing debug: false is what requests the line; CLogYel without it stays silent.
        ColorLogUtils.CLog("hp", "unit", 5, debug: false);
        ColorLogUtils.CLogBool(false, debug: false);
        ColorLogUtils.Log("a", 5);
        ColorLogUtils.Log(null);
        ColorLogUtils.LogEr("Failed", 404);

        Assert.Equal(
            [
                "<color=lime><b>hp</b></color>:  unit5 [0]",
                "<color=red><b>False</b></color> [0]",
                "$a5",
                "[0] Failed: 404",
            ],
            log.Lines);
    }
}
