using Kesh.Core.Amf3;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>
/// A running command: who sent it, its request and its results. Changes to the player's state that the game doesn't
/// know yet are sent to it automatically.
/// </summary>
public sealed class Call(Account account, Amf request, DateTimeOffset now, TimeSpan uptime)
{
    private readonly Amf _events = Amf.NewArray();
    private readonly List<(string Name, Amf Data)> _followers = [];
    private readonly HashSet<string> _known = [];

    public Account Account => account;

    /// <summary>The player's state, exactly as it is sent to the game.</summary>
    public Amf State => account.State;

    public Amf Request => request;

    public DateTimeOffset Now => now;

    /// <summary>Time on a monotonic clock. Only the difference between two such times means anything.</summary>
    public TimeSpan Uptime => uptime;

    /// <summary>The command's results for its sender.</summary>
    public Amf Data { get; } = Amf.NewArray();

    /// <summary>
    /// Whether the changed state is sent within the reply instead of after it. Set this only if the sender doesn't add
    /// the rewards to its state itself; otherwise it would count them twice.
    /// </summary>
    public bool StateWithinReply { get; set; }

    /// <summary>
    /// Whether the game gets the whole state instead of only its changes. This corrects a game that may have counted
    /// rewards twice.
    /// </summary>
    public bool TellsAll { get; set; }

    /// <summary>
    /// Whether the command was queued before the player last loaded the game. If so, usually nothing waits for the
    /// results any longer.
    /// </summary>
    public bool IsFromBeforeStart => account.Told.IsFromBeforeStart(Heard);

    /// <summary>Whether the game queued the command before it had received any state from this server.</summary>
    public bool IsFromBeforeServer => account.Told.IsFromBeforeServer(Heard);

    /// <summary>Whether the game had outdated content when it queued the command.</summary>
    internal bool IsContentOutdated { get; init; }

    /// <summary>
    /// Number of the last state that the game had received when it queued the command; 0 if there was none.
    /// </summary>
    internal double Heard => request.GetDouble("state");

    /// <summary>
    /// Names parts of the state that the game changes by itself. They aren't sent back, because the player may have
    /// changed them again by now. But they are sent if the server may have overwritten the game's own change.
    /// </summary>
    public void GameKnows(params ReadOnlySpan<string> parts)
    {
        foreach (var part in parts)
        {
            _known.Add(part);
        }
    }

    /// <summary>
    /// Adds parts of the player's state to the command's results. Some of the game's handlers read them there.
    /// </summary>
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

    /// <summary>Sends an event in a separate message after the reply.</summary>
    public void PushAfterwards(string name, Amf data) => _followers.Add((name, data));

    internal IReadOnlyList<(string Name, Amf Data)> Followers => _followers;

    internal Answer ToAnswer(string id)
    {
        var reply = new Amf { ["data"] = Data };
        if (_events.IndexedSize() > 0)
        {
            reply["ev"] = _events;
        }

        return new Answer(id, reply, StateWithinReply);
    }

    /// <summary>Returns the parts of the player's state that the game needs to receive.</summary>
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
