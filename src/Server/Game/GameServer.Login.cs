using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <content>Logins of games that have just been loaded or have lost their connection.</content>
public sealed partial class GameServer
{
    /// <summary>Event that tells a game that its player has continued in another running game.</summary>
    private const string OtherGame = "newLogin";

    /// <summary>
    /// Returns the id of the device's player and a new key, which the game needs to log in to this server.
    /// </summary>
    /// <param name="device">A device without a player gets a new account.</param>
    /// <param name="findName">
    /// Returns the player's new name from their id and current name. Without it the name stays.
    /// </param>
    public (long Uid, string Key) Login(string device, Func<long, string, string>? findName = null)
    {
        lock (_gate)
        {
            ObjectDisposedException.ThrowIf(_isClosed, this);
            var account = accounts.FindOrCreate(device, uid => rules.Create(uid, clock.GetUtcNow()));
            var name = account.State.GetString("name");
            if (findName?.Invoke(account.Uid, name) is { } next && next != name)
            {
                account.State["name"] = next;
            }

            var key = _keys.Issue(account.Uid, device);
            account.Hidden.Unset("deviceKeys"); // Earlier versions saved hashes of the keys here.
            accounts.Save(account);
            if (account.Told.IsEmpty)
            {
                // The player is loaded again when a game connects with the key. Logins that no game follows would fill
                // the memory otherwise.
                accounts.PutAway(account);
            }

            return (account.Uid, key);
        }
    }

    /// <summary>
    /// Ends the logins of devices that no longer lead to the player. Their games get a new player at the next login.
    /// </summary>
    public void SignOut(long uid, IReadOnlyCollection<string> devices)
    {
        lock (_gate)
        {
            if (_keys.Forget(uid, devices) && _links.Remove(uid, out var link))
            {
                link.Close();
            }
        }
    }

    private void LogIn(ClientLink link, Amf message)
    {
        var (uid, key) = (message.GetLong("cid"), message.GetString("key"));
        if (!_keys.IsLast(uid, key))
        {
            // After a restart of the server, all games that were online still try their old keys. They get new ones. A
            // game also has an old key if its player has continued on another device meanwhile.
            Refuse(link, message, isReplaced: _keys.IsReplaced(uid, key));
            return;
        }

        var account = accounts.Find(uid)!;
        var reconnect = message.GetString("reconnectUniqid");
        if (reconnect.Length > 0 && account.HasPlayedElsewhere(message.GetString("run")))
        {
            // The game could still have purchases and changes from before the player continued elsewhere. It drops them
            // and loads the player's data again if the player wants to return to it.
            Log.Info($"#server# The player {uid} has continued in another game than the one that reconnects");
            Refuse(link, message, isReplaced: true);
            return;
        }

        if (link.Account is { } before && before.Uid != uid)
        {
            Leave(link);
        }

        SendOtherGameAway(link, uid, isStart: reconnect.Length == 0);
        try
        {
            Greet(link, account, message, isStart: reconnect.Length == 0);
        }
        catch
        {
            // Undo all changes, because the game's next login must still report how a season or duel ended.
            account.Restore();
            throw;
        }

        Resume(link, account, reconnect);
        if (reconnect.Length > 0 && IsContentOutdated(account.Versions.Content))
        {
            // The game reloads, after its battle if it is in one.
            link.Send(Message.Push("reset", Amf.NewArray(), clock.GetUtcNow()));
        }
    }

    /// <param name="isReplaced">Whether the player has continued in another running game.</param>
    private void Refuse(ClientLink link, Amf message, bool isReplaced)
    {
        var refused = Message.Reply(message.GetString("sq"), clock.GetUtcNow());
        refused["rs"] = Amf.Parse(false);
        if (isReplaced)
        {
            // The game that is refused may have been asleep or offline when its player continued in another game. Tell
            // it now.
            refused["ev"] = Amf.Parse(new[] { Message.Event(OtherGame, Amf.NewArray()) });
        }

        link.Send(refused);
    }

    /// <summary>
    /// Closes the player's previous connection, because each player has only one. If it belongs to another game, that
    /// game is told the reason.
    /// </summary>
    private void SendOtherGameAway(ClientLink link, long uid, bool isStart)
    {
        var isOtherGame = _keys.Begin(uid, isStart);
        if (_links.GetValueOrDefault(uid) is { } other && other != link)
        {
            if (isOtherGame)
            {
                other.Send(Message.Push(OtherGame, Amf.NewArray(), clock.GetUtcNow()));
            }

            other.Close();
        }
    }

    /// <summary>Accepts the login, and sends the game the parts of the player's state that it needs.</summary>
    private void Greet(ClientLink link, Account account, Amf message, bool isStart)
    {
        account.Versions = (message.GetString("version"), message.GetString("v"), message.GetString("animations"));
        account.NoteBuild();
        var hasPlayedElsewhere = account.NoteRun(message.GetString("run"));
        var seasonEnd = rules.Refresh(account.State, clock.GetUtcNow());
        if (!isStart && account.Told.IsEmpty)
        {
            OpenFight.Forgive(account, hasGameLived: true);
        }

        var lostDuel = isStart ? rules.StartGame(account, message.GetBool("disableLoginFines")) : null;

        // A game that reconnects may have changed its state while it was offline. Don't send parts that it already has,
        // because they would undo its own changes.
        var state = isStart ? account.State : StateParts.Since(message.GetDouble("state"), account, account.ChangedParts());
        accounts.Save(account);
        link.Begin();
        link.Account = account;
        account.AbsentSince = null;
        _links[account.Uid] = link;
        var events = new List<Amf> { Message.Event("userInfo", state) };
        if (seasonEnd != null)
        {
            events.Insert(0, Message.Event("seasonEnd", seasonEnd));
        }

        if (lostDuel != null)
        {
            events.Add(Message.Event("duelLost", lostDuel));
        }

        var reply = Message.Reply(message.GetString("sq"), clock.GetUtcNow());
        reply["ev"] = Amf.Parse(events);
        reply["state"] = account.Told.Tell(state.Content.Keys, clock.GetUtcNow());
        reply["rs"] = Amf.Parse(true);
        if (hasPlayedElsewhere)
        {
            // If the game has only reloaded, it drops what it hasn't sent yet.
            reply["playedElsewhere"] = Amf.Parse(true);
        }

        link.Send(reply);
    }

    /// <param name="reconnect">
    /// Empty if the game has just been loaded. For a reconnect, it contains the latest server time that the game
    /// received, in Unix seconds, then a semicolon and the game's next free command number.
    /// </param>
    private void Resume(ClientLink link, Account account, string reconnect)
    {
        if (reconnect.Length == 0)
        {
            account.Told.MarkStart();
            account.Starts++;
            account.Pushes.Clear();
            return;
        }

        var lastHeard = long.TryParse(reconnect.Split(';')[0], out var second) ? second : 0;
        foreach (var missed in account.Pushes.Since(lastHeard))
        {
            link.Send(Message.SayNow(missed, clock.GetUtcNow()));
        }
    }
}
