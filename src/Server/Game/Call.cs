using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>One command under way: who sent it, what it says, and everything that goes back.</summary>
public sealed class Call(Account account, Amf request, DateTimeOffset now)
{
    private readonly Amf _events = Amf.NewArray();
    private readonly List<Amf> _followers = [];

    public Account Account => account;

    /// <summary>The player's state as it travels.</summary>
    public Amf State => account.State;

    public Amf Request => request;

    public DateTimeOffset Now => now;

    /// <summary>The results of the command, which its sender reads.</summary>
    public Amf Data { get; } = Amf.NewArray();

    /// <summary>Adds an event to the reply. The game handles it before the command's own results.</summary>
    public void Push(string name, Amf data) => _events.Add(Event(name, data));

    /// <summary>Sends an event in a message of its own, after the reply.</summary>
    public void PushAfterwards(string name, Amf data) =>
        _followers.Add(new Amf { ["ev"] = Amf.Parse(new[] { Event(name, data) }) });

    /// <summary>Tells these parts of the player's state within the reply.</summary>
    public void Tell(params ReadOnlySpan<string> keys) => Push("userInfo", Part(keys));

    /// <summary>
    /// Tells them after the reply: for commands whose sender itself takes the price and adds the reward, and would
    /// count them twice otherwise.
    /// </summary>
    public void TellAfterwards(params ReadOnlySpan<string> keys) => PushAfterwards("userInfo", Part(keys));

    /// <summary>Puts them among the results: for senders that take those as a snapshot.</summary>
    public void Answer(params ReadOnlySpan<string> keys)
    {
        foreach (var (key, value) in Part(keys).Content)
        {
            Data[key] = value;
        }
    }

    internal Amf Reply()
    {
        var reply = AnswerTo(request, now);
        reply["data"] = Data;
        if (_events.IndexedSize() > 0)
        {
            reply["ev"] = _events;
        }

        return reply;
    }

    internal IReadOnlyList<Amf> Followers => _followers;

    internal static Amf AnswerTo(Amf request, DateTimeOffset now) => new()
    {
        ["sq"] = request.GetString("sq"),
        ["tms"] = now.ToUnixTimeMilliseconds() / 1000.0,
    };

    private static Amf Event(string name, Amf data) => new() { ["ec"] = name, ["data"] = data };

    private Amf Part(ReadOnlySpan<string> keys)
    {
        var part = Amf.NewArray();
        foreach (var key in keys)
        {
            if (State.ContainsKey(key))
            {
                part[key] = State[key];
            }
        }

        return part;
    }
}
