using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>Builds the game server's messages.</summary>
internal static class Message
{
    public static Amf Event(string name, Amf data) => new() { ["ec"] = name, ["data"] = data };

    public static Amf Reply(string sq, DateTimeOffset now) => new() { ["sq"] = sq, ["tms"] = Time(now) };

    /// <summary>Builds a message that contains an event and no reply.</summary>
    public static Amf Push(string name, Amf data, DateTimeOffset now) => new()
    {
        ["ev"] = Amf.Parse(new[] { Event(name, data) }), ["tms"] = Time(now),
    };

    /// <summary>Sets the current time in a message that is sent again, because games set their clocks by it.</summary>
    public static Amf SayNow(Amf message, DateTimeOffset now)
    {
        message["tms"] = Time(now);
        return message;
    }

    private static double Time(DateTimeOffset now) => now.ToUnixTimeMilliseconds() / 1000.0;
}
