using Kesh.Core.Amf3;

namespace Kesh.Server.Game;

/// <summary>The forms of what the server says.</summary>
internal static class Message
{
    public static Amf Event(string name, Amf data) => new() { ["ec"] = name, ["data"] = data };

    public static Amf Reply(string sq, DateTimeOffset now) => new() { ["sq"] = sq, ["tms"] = Time(now) };

    /// <summary>An event that is no reply.</summary>
    public static Amf Push(string name, Amf data, DateTimeOffset now) => new()
    {
        ["ev"] = Amf.Parse(new[] { Event(name, data) }), ["tms"] = Time(now),
    };

    /// <summary>What was said before, without its time: games set their clock by it.</summary>
    public static Amf SayNow(Amf message, DateTimeOffset now)
    {
        message["tms"] = Time(now);
        return message;
    }

    private static double Time(DateTimeOffset now) => now.ToUnixTimeMilliseconds() / 1000.0;
}
