using LiteNetLib;

namespace Kesh.Net.Rooms;

/// <summary>
/// Switches off the network library's log. Otherwise strangers could fill a server's log, because the library writes a
/// line to the console for each foreign packet. Nothing is lost, because the library also reports everything important
/// to its listeners.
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
