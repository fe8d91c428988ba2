using System.Security.Cryptography;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Game;

/// <summary>
/// Takes the commands of all players, one after the other, and answers every one of them. A command that comes again
/// gets the reply of the first time and the true state after it.
/// </summary>
public sealed partial class GameServer(AccountStore accounts, CommandTable commands, IPlayerRules rules, TimeProvider clock)
    : IDisposable
{
    private static readonly TimeSpan LongestAbsence = TimeSpan.FromMinutes(15);

    private readonly Lock _gate = new();
    private readonly LoginKeys _keys = new();
    private readonly Dictionary<long, ClientLink> _links = [];
    private bool _isClosed;

    /// <summary>Whether a login ever got the key, be it one that another has replaced.</summary>
    public bool IsKey(string key)
    {
        lock (_gate)
        {
            return _keys.IsKnown(key);
        }
    }

    /// <summary>Changes a player outside the connection. False without the key of the last login.</summary>
    public bool Change(long uid, string key, Action<Account> change)
    {
        lock (_gate)
        {
            if (_isClosed || !_keys.IsLast(uid, key) || accounts.Find(uid) is not { } account)
            {
                return false;
            }

            change(account);
            accounts.Save(account);
            account.Told.Clear();
            return true;
        }
    }

    /// <summary>Players who have been without a connection for a while leave the memory: a crowd of new ones would fill it.</summary>
    /// <param name="tell">Hears of each as he was.</param>
    internal void PutAbsentAway(Action<Account> tell) => Between(() =>
    {
        var now = clock.GetElapsedTime(0);
        foreach (var account in accounts.Present.ToList())
        {
            account.AbsentSince = _links.ContainsKey(account.Uid) ? null : account.AbsentSince ?? now;
            if (now - account.AbsentSince >= LongestAbsence)
            {
                accounts.PutAway(account);
                tell(account);
            }
        }
    });

    /// <summary>Deletes the players whose time to think it over has ended. Their games lose the connection, and find somebody new.</summary>
    /// <param name="time">How long they had.</param>
    public void DeletePlayers(TimeSpan time) => Between(() =>
    {
        var (now, hasDeleted) = (clock.GetUtcNow(), false);
        foreach (var account in accounts.FindLeaving())
        {
            if (Deletion.IsOver(account, time, now))
            {
                Delete(account.Uid);
                hasDeleted = true;
                continue;
            }

            if (account.ChangedParts().Count > 0)
            {
                // His note shows another day now.
                account.Told.Clear();
                TellPart(account, "values");
            }

            accounts.Save(account);
        }

        if (hasDeleted)
        {
            accounts.WipeDeleted(now);
        }
    });

    /// <summary>False when the message can't come from the game: the link is to be closed.</summary>
    public bool Receive(ClientLink link, Amf message)
    {
        var name = message.GetString("rc");
        var sq = message.GetString("sq");
        if (name.Length == 0 || sq.Length == 0)
        {
            return false;
        }

        lock (_gate)
        {
            if (_isClosed)
            {
                return false;
            }

            if (name == "auth")
            {
                LogIn(link, message);
                return true;
            }

            if (link.Account is not { } account || _links.GetValueOrDefault(account.Uid) != link)
            {
                return false;
            }

            try
            {
                Take(link, account, name, sq, message);
            }
            catch (SqliteException error)
            {
                // The game asks again until it is answered: a full disk costs no result.
                Log.Error($"#server# The command {name} can't be answered, since the players' data can't be used", error);
                account.Restore();
            }

            return true;
        }
    }

    /// <summary>Does something while no command is under way.</summary>
    public void Between(Action action)
    {
        lock (_gate)
        {
            if (_isClosed)
            {
                return;
            }

            try
            {
                action();
            }
            catch (Exception error)
            {
                Log.Error("#server# Something between two commands failed", error);
            }
        }
    }

    public bool IsOnline(long uid)
    {
        lock (_gate)
        {
            return _links.ContainsKey(uid);
        }
    }

    /// <summary>How many messages the player's connection has got: none is under way behind them.</summary>
    public int CountSent(long uid)
    {
        lock (_gate)
        {
            return _links.GetValueOrDefault(uid)?.Sent ?? 0;
        }
    }

    public bool IsAnybodyElseOnline(long uid)
    {
        lock (_gate)
        {
            return _links.Count > (_links.ContainsKey(uid) ? 1 : 0);
        }
    }

    /// <summary>
    /// Tells a player something on the server's own account. A game that has lost its connection gets it when it is back.
    /// </summary>
    public void Push(long uid, string name, Amf data)
    {
        lock (_gate)
        {
            if (accounts.Find(uid) is { } account)
            {
                Push(account, name, data);
            }
        }
    }

    /// <summary>
    /// Tells a part of the player's state that has changed behind his game's back. One that isn't there hears the whole state when
    /// it is back.
    /// </summary>
    public void TellPart(Account account, string part)
    {
        lock (_gate)
        {
            _links.GetValueOrDefault(account.Uid)?.Send(
                Message.Push("userInfo", new Amf { [part] = account.State[part] }, clock.GetUtcNow()));
        }
    }

    /// <summary>After the command that is under way.</summary>
    public void Dispose()
    {
        lock (_gate)
        {
            _isClosed = true;
            accounts.Dispose();
        }
    }

    public void Leave(ClientLink link)
    {
        lock (_gate)
        {
            if (link.Account is { } account && _links.GetValueOrDefault(account.Uid) == link)
            {
                _links.Remove(account.Uid);
            }
        }
    }

    private void Delete(long uid)
    {
        accounts.Delete(uid);
        _keys.Forget(uid);
        if (_links.Remove(uid, out var link))
        {
            link.Close();
        }

        Log.Info($"#server# The player {uid} is deleted, as he wished");
    }

    private void Take(ClientLink link, Account account, string name, string sq, Amf message)
    {
        var (heard, said) = (message.GetDouble("state"), Fingerprint.OfMoment(message));
        if (!account.Told.IsFromBeforeStart(heard) && account.Answers.IsNewRun(sq, said))
        {
            accounts.BeginRun(account);
        }

        var content = commands.IsKept(name) ? Fingerprint.Of(message) : null;
        if ((account.Answers.Find(sq, said) ?? (content == null ? null : accounts.FindAnswer(account, content))) is { } known)
        {
            var seasonEnd = rules.Refresh(account.State, clock.GetUtcNow());
            var state = StateParts.Since(heard, account, account.ChangedParts());
            accounts.Save(account);
            if (seasonEnd != null)
            {
                Push(account, "seasonEnd", seasonEnd);
            }

            Send(link, sq, known, state);
        }
        else
        {
            Carry(link, account, name, said, content, message);
        }
    }

    private void Carry(ClientLink link, Account account, string name, string said, string? content, Amf message)
    {
        var call = new Call(account, message, clock.GetUtcNow(), clock.GetElapsedTime(0));
        Answer answer;
        Amf state;
        try
        {
            if (rules.Refresh(account.State, call.Now) is { } seasonEnd)
            {
                call.Push("seasonEnd", seasonEnd);
            }

            commands.Run(name, call);
            answer = call.ToAnswer(said, content);
            state = call.ChangesToTell();
            accounts.Save(account, answer);
        }
        catch (Exception error) when (error is not SqliteException || !commands.IsKept(name))
        {
            if (error is not Refusal)
            {
                Log.Error($"#server# The command {name} failed", error);
            }

            // Nothing has changed here, but the game may have gone ahead.
            account.Restore();
            call = new Call(account, message, call.Now, call.Uptime);
            answer = call.ToAnswer(said, null);
            answer.Reply["err"] = error is Refusal ? error.Message : "SERVER_ERROR";

            // Purchases go by a number.
            answer.Reply["errcode"] = 1;
            state = StateParts.All(account.State);
        }

        account.Answers.Add(answer);
        Send(link, answer.Sq, answer, state, call.Followers);
    }

    /// <summary>The reply, what the command pushes, and the state last: so it holds whatever the game did with the rest.</summary>
    private void Send(
        ClientLink link, string sq, Answer answer, Amf state, IReadOnlyList<(string Name, Amf Data)>? followers = null)
    {
        var hasState = state.AssocSize() > 0;
        var number = hasState ? link.Account!.Told.Tell(state.Content.Keys, clock.GetUtcNow()) : 0;
        var reply = Message.Reply(sq, clock.GetUtcNow());
        foreach (var (key, value) in answer.Reply.Content)
        {
            reply[key] = value;
        }

        if (hasState && answer.StateWithin)
        {
            reply["ev"] = Amf.Parse(new List<Amf>([.. answer.Reply["ev"].ToList(), Message.Event("userInfo", state)]));
            reply["state"] = number;
        }

        link.Send(reply);
        foreach (var (name, data) in followers ?? [])
        {
            Push(link.Account!, name, data);
        }

        if (hasState && !answer.StateWithin)
        {
            var told = Message.Push("userInfo", state, clock.GetUtcNow());
            told["state"] = number;
            link.Send(told);
        }
    }

    private void Push(Account account, string name, Amf data)
    {
        var message = Message.Push(name, data, clock.GetUtcNow());
        message["id"] = Convert.ToHexString(RandomNumberGenerator.GetBytes(8));
        account.Pushes.Add(clock.GetUtcNow(), message);
        _links.GetValueOrDefault(account.Uid)?.Send(message);
    }
}
