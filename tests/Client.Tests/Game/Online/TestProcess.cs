using System.Diagnostics;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Starts this program again, for a part of a test that needs its own process.</summary>
internal static class TestProcess
{
    /// <param name="type">Test class that contains the part.</param>
    /// <param name="method">Name of an explicit test.</param>
    public static ProcessStartInfo Describe(Type type, string method)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!)
        {
            RedirectStandardOutput = true, RedirectStandardInput = true,
        };
        if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
        {
            start.ArgumentList.Add(type.Assembly.Location);
        }

        foreach (var argument in (string[])["-method", $"{type.FullName}.{method}", "-explicit", "only"])
        {
            start.ArgumentList.Add(argument);
        }

        return start;
    }
}
