using LiteNetLib;

namespace Kesh.Net.Rooms;

/// <summary>
/// The library would write a line to the console for each packet that isn't its own: anybody could fill a server's log with
/// them. What matters it also tells its listeners.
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
