using System.Diagnostics;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Describes how to run a part of a test in a process of its own. The process runs this same program.
/// </summary>
internal static class TestProcess
{
    /// <param name="type">Test class that contains the part.</param>
    /// <param name="method">Name of the explicit test that the new process runs.</param>
    public static ProcessStartInfo Describe(Type type, string method)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!)
        {
            RedirectStandardOutput = true, RedirectStandardInput = true,
        };

        // Otherwise, a process that is killed would leave files for debuggers in the temporary folder.
        start.Environment["DOTNET_EnableDiagnostics"] = "0";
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
