using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Net.Login;
using Kesh.Runtime;

namespace Kesh.Net.Commands;

/// <summary>
/// A request to the game server. To get the answer, set the callbacks before calling <see cref="Send"/>.
/// </summary>
public abstract class CommandBase
{
    public const string SQ_SEPARATOR = ";";

    protected CommandBase(string name)
    {
        CommandEvent = name;
        Log.Info($"#esrv# Command created, Sq: {Sq}, Rc {Rc} ");
    }

    public string CommandEvent { get; }

    public string Rc => CommandEvent;

    /// <summary>Name and number of the command. The server's reply repeats them.</summary>
    public string Sq => CommandEvent + SQ_SEPARATOR + UniqId;

    /// <summary>The command's number; 0 until it is queued.</summary>
    public long UniqId { get; set; }

    /// <summary>
    /// Number of the last player state that the game had received before this command; 0 to send no number. It tells
    /// the server which later states the game didn't know yet.
    /// </summary>
    public double LastKnownState { get; set; }

    /// <summary>
    /// Version of the content that the game had when it queued the command; null to send no version. It tells the
    /// server which prices the player has seen.
    /// </summary>
    public string? ContentVersion { get; set; }

    /// <summary>
    /// Id of the player who queued the command; 0 if unknown. The command is never sent for another player.
    /// </summary>
    public long PlayerId { get; set; }

    /// <summary>
    /// Lasting id of the server for which the command was queued; empty if unknown. Players of different servers may
    /// have the same id.
    /// </summary>
    public string ServerId { get; set; } = "";

    /// <summary>Real time at which the command was last passed to the connection, in seconds.</summary>
    public float StartSendingTime { get; set; }

    /// <summary>Called with the whole reply if the server doesn't refuse the command.</summary>
    public Action<Amf>? OnSuccess { get; set; }

    /// <summary>Called with the error if the server refuses the command.</summary>
    public Action<string> OnError { get; set; } = Log.Error;

    /// <summary>
    /// Called if no reply comes in time. The command is then sent again automatically, so another callback may follow.
    /// The login at the game's start isn't sent again, and this is also called if its connection fails.
    /// </summary>
    public Action<string> OnTransportError { get; set; } = Log.Error;

    /// <summary>
    /// Whether the command is saved on the device until it is answered, so that it isn't lost if the game restarts.
    /// </summary>
    public bool NeedCaching => this is ICachedCommand;

    /// <summary>
    /// A task that ends when the command is saved on the device or saving has failed. The command is sent only after
    /// that. If the game crashed between sending and saving, it would never ask for the server's answer again.
    /// </summary>
    internal Task Kept { get; set; } = Task.CompletedTask;

    /// <summary>Whether the waiting screen covers the game until the command is answered.</summary>
    public virtual bool ShowsWaitingScreen => false;

    /// <summary>
    /// Whether the command reports the result of a battle. If the game reconnects while such a command is queued, it
    /// asks the server not to punish the player for leaving that battle.
    /// </summary>
    public virtual bool IsFightResult => false;

    public void Send() => Streams.Raise(SyncEvent.SendEsrvCommand, this);

    public void SendWithoutCache() => Streams.Raise(SyncEvent.SendWithoutCacheEsrvCommand, this);

    /// <summary>
    /// Builds the request: the command's own fields first, then what the game knew, the number and the name.
    /// </summary>
    public Amf ToAmf()
    {
        var body = Amf.NewArray();
        AddFields(body);
        if (LastKnownState > 0)
        {
            body["state"] = LastKnownState;
        }

        if (ContentVersion != null)
        {
            body["v"] = ContentVersion;
        }

        body["sq"] = Sq;
        body["rc"] = Rc;
        return body;
    }

    /// <summary>
    /// Whether the command belongs to another player or server than the session. What is unknown counts as the same.
    /// </summary>
    internal bool IsOfAnother(Session session) =>
        (PlayerId != 0 && PlayerId != session.Uid) || (ServerId.Length > 0 && ServerId != session.ServerId);

    /// <summary>Removes the callbacks, because nothing waits for the answer any longer.</summary>
    internal void Forget()
    {
        OnSuccess = null;
        (OnError, OnTransportError) = (Log.Error, Log.Error);
    }

    /// <summary>Adds the command's own fields, in the order in which they are sent.</summary>
    protected virtual void AddFields(Amf body)
    {
    }
}
