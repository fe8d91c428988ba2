using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>
/// One command under way: who sent it, what it says, and what it brings. What changes of the player's state is told to
/// the game by itself.
/// </summary>
public sealed class Call(Account account, Amf request, DateTimeOffset now, TimeSpan uptime)
{
    private readonly Amf _events = Amf.NewArray();
    private readonly List<(string Name, Amf Data)> _followers = [];
    private readonly HashSet<string> _known = [];

    public Account Account => account;

    /// <summary>The player's state as it travels.</summary>
    public Amf State => account.State;

    public Amf Request => request;

    public DateTimeOffset Now => now;

    /// <summary>By a clock that nobody sets. It says only how much time has passed since another one.</summary>
    public TimeSpan Uptime => uptime;

    /// <summary>The results of the command, which its sender reads.</summary>
    public Amf Data { get; } = Amf.NewArray();

    /// <summary>
    /// Sends what has changed within the reply instead of after it: for senders that only show what was won. All others
    /// add their rewards themselves when the reply comes, and would count them twice.
    /// </summary>
    public bool StateWithinReply { get; set; }

    /// <summary>Sends the whole state: the game may add rewards that it had in its state before.</summary>
    public bool TellsAll { get; set; }

    /// <summary>The game was reloaded after it had made the command: nobody waits for what it brings.</summary>
    public bool IsFromBeforeStart => account.Told.IsFromBeforeStart(Heard);

    /// <summary>The game made the command while an earlier server ran.</summary>
    public bool IsFromBeforeServer => account.Told.IsFromBeforeServer(Heard);

    /// <summary>The last state that the game had heard when it made the command.</summary>
    internal double Heard => request.GetDouble("state");

    /// <summary>
    /// Parts of the state that the game changed before it asked: sent back, they would undo the player's next tap. They are
    /// sent all the same if the game has heard them since from us, without this change.
    /// </summary>
    public void GameKnows(params ReadOnlySpan<string> parts)
    {
        foreach (var part in parts)
        {
            _known.Add(part);
        }
    }

    /// <summary>Puts parts of the state among the results: for senders that take those as a snapshot.</summary>
    public void Answer(params ReadOnlySpan<string> parts)
    {
        foreach (var part in parts)
        {
            if (State.ContainsKey(part))
            {
                Data[part] = State[part];
            }
        }
    }

    /// <summary>Adds an event to the reply. The game handles it before the command's own results.</summary>
    public void Push(string name, Amf data) => _events.Add(Message.Event(name, data));

    /// <summary>Sends an event in a message of its own, after the reply.</summary>
    public void PushAfterwards(string name, Amf data) => _followers.Add((name, data));

    internal IReadOnlyList<(string Name, Amf Data)> Followers => _followers;

    /// <param name="said">What the request said before anybody read it: reading may add to it.</param>
    /// <param name="content">What a kept command says.</param>
    internal Answer ToAnswer(string said, string? content)
    {
        var reply = new Amf { ["data"] = Data };
        if (_events.IndexedSize() > 0)
        {
            reply["ev"] = _events;
        }

        return new Answer(request.GetString("sq"), said, content, reply, StateWithinReply);
    }

    /// <summary>What the game must hear of the player's state.</summary>
    internal Amf ChangesToTell()
    {
        if (TellsAll)
        {
            return StateParts.All(State);
        }

        if (Heard > 0)
        {
            _known.RemoveWhere(part => account.Told.IsToldSince(part, Heard));
        }

        return StateParts.Pick(State, account.ChangedParts(), _known);
    }
}
