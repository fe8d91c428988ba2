using Kesh.Core.Logging;

namespace Kesh.Core.Utilities;

public class ColorLogTests
{
    [Fact]
    public void ColouredLinesAreSilentUnlessAskedFor()
    {
        using var log = new LogLines();
        ColorLogUtils.CLogYel("silent");
        ColorLogUtils.CLog("hp", "unit", 5, debug: false);
        ColorLogUtils.CLogBool(false, debug: false);
        ColorLogUtils.Log("a", 5);
        ColorLogUtils.Log(null);
        ColorLogUtils.LogEr("Failed", 404);

        Assert.Equal(
            [
                "Info: <color=lime><b>hp</b></color>:  unit5 [0]",
                "Info: <color=red><b>False</b></color> [0]",
                "Info: $a5",
                "Error: [0] Failed: 404",
            ],
            log);
    }
}
