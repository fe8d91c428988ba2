using System.ComponentModel;
using System.Diagnostics;

namespace Kesh.Desktop.Tests.Notices;

/// <summary>A bus for messages between programs, as each session on a Linux desktop has one.</summary>
internal sealed class BusDaemon : IDisposable
{
    /// <summary>Settings without a folder of services, so that the bus starts none of this machine's.</summary>
    private const string Settings = """
        <busconfig>
          <type>session</type>
          <listen>unix:tmpdir=/tmp</listen>
          <policy context="default"><allow send_destination="*"/><allow receive_sender="*"/><allow own="*"/></policy>
        </busconfig>
        """;

    private readonly string _settings = Path.GetTempFileName();
    private readonly Process _process;

    private BusDaemon()
    {
        File.WriteAllText(_settings, Settings);
        _process = Process.Start(new ProcessStartInfo("dbus-daemon", ["--nofork", "--print-address", $"--config-file={_settings}"])
        {
            RedirectStandardOutput = true,
        })!;
        Address = _process.StandardOutput.ReadLine() ?? throw new InvalidOperationException("The bus didn't start");
    }

    public string Address { get; }

    /// <summary>Skips the test if this machine has no such program.</summary>
    public static BusDaemon Start()
    {
        try
        {
            return new BusDaemon();
        }
        catch (Win32Exception)
        {
            Assert.Skip("dbus-daemon isn't installed");
            throw;
        }
    }

    public void Dispose()
    {
        _process.Kill();
        _process.WaitForExit();
        _process.Dispose();
        File.Delete(_settings);
    }
}
