using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Runtime;

namespace Kesh.Net.Commands;

/// <summary>
/// One request to the game server. Whoever needs an answer sets the callbacks and calls <see cref="Send"/>; the rest
/// is up to the manager of the connection.
/// </summary>
public abstract class CommandBase
{
    public const string SQ_SEPARATOR = ";";

    protected CommandBase(string name)
    {
        CommandEvent = name;
        Log.Info($"#esrv# Command created, Sq: {Sq}, Rc {Rc} ");
    }

    /// <summary>The command's name on the wire.</summary>
    public string CommandEvent { get; }

    public string Rc => CommandEvent;

    /// <summary>Name and number: the server's reply repeats it.</summary>
    public string Sq => CommandEvent + SQ_SEPARATOR + UniqId;

    /// <summary>0 until the command is queued.</summary>
    public long UniqId { get; set; }

    /// <summary>
    /// The last state of the player that the game had heard when the command was made: whatever the server has told since
    /// doesn't know of it. 0 if there was none.
    /// </summary>
    public double HeardState { get; set; }

    /// <summary>Whose deed it is: nothing of it is booked for another player. 0 if it was done before any login.</summary>
    public long PlayerId { get; set; }

    /// <summary>Real time in seconds at which the command was last handed to the connection.</summary>
    public float StartSendingTime { get; set; }

    /// <summary>Gets the whole reply.</summary>
    public Action<Amf>? OnSuccess { get; set; }

    /// <summary>The server refused.</summary>
    public Action<string> OnError { get; set; } = Log.Error;

    /// <summary>No reply came in time. The command is sent again by itself, so another callback may follow.</summary>
    public Action<string> OnTransportError { get; set; } = Log.Error;

    /// <summary>Kept on the device until it is answered, even over a restart.</summary>
    public bool NeedCaching => this is ICachedCommand;

    /// <summary>The command isn't sent before this ends: what the server knows of a fight and the device doesn't would be lost with the answer.</summary>
    internal Task Kept { get; set; } = Task.CompletedTask;

    /// <summary>Covers the game with the waiting screen until it is answered.</summary>
    public virtual bool ShowsWaitingScreen => false;

    /// <summary>
    /// Brings the result of a fight: a login made while it waits must not punish for leaving that fight.
    /// </summary>
    public virtual bool IsFightResult => false;

    public void Send() => Streams.Raise(SyncEvent.SendEsrvCommand, this);

    public void SendWithoutCache() => Streams.Raise(SyncEvent.SendWithoutCacheEsrvCommand, this);

    /// <summary>The request as it travels: the command's own fields first, then what the game knew, its number and its name.</summary>
    public Amf ToAmf()
    {
        var body = Amf.NewArray();
        AddFields(body);
        if (HeardState > 0)
        {
            body["state"] = HeardState;
        }

        body["sq"] = Sq;
        body["rc"] = Rc;
        return body;
    }

    /// <summary>What was done before any login is the next player's.</summary>
    internal bool IsOfAnother(long playerId) => PlayerId != 0 && PlayerId != playerId;

    /// <summary>Nobody waits for the answer any longer.</summary>
    internal void Forget()
    {
        OnSuccess = null;
        (OnError, OnTransportError) = (Log.Error, Log.Error);
    }

    /// <summary>Writes the command's own fields, in the order in which they travel.</summary>
    protected virtual void AddFields(Amf body)
    {
    }
}
