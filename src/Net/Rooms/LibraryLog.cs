using LiteNetLib;

namespace Kesh.Net.Rooms;

/// <summary>
/// Switches off the network library's log. Otherwise strangers could fill a server's log, because the library writes a
/// line to the console for each invalid packet.
/// </summary>
public sealed class LibraryLog : INetLogger
{
    private LibraryLog()
    {
    }

    public static void Silence() => NetDebug.Logger = new LibraryLog();

    public void WriteNet(NetLogLevel level, string str, params object[] args)
    {
    }
}
