using System.Security.Cryptography;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Microsoft.Data.Sqlite;

namespace Kesh.Server.Game;

/// <summary>
/// Carries out and answers the commands of all players, one at a time. A repeated command changes the player's data
/// only once.
/// </summary>
public sealed partial class GameServer(AccountStore accounts, CommandTable commands, IPlayerRules rules, TimeProvider clock)
    : IDisposable
{
    /// <summary>
    /// Maximum number of answers that are kept in memory for each player. The database has more, but none to commands
    /// that have changed nothing.
    /// </summary>
    private const int MaxRecentAnswers = 20;

    /// <summary>Maximum length of a command's name and number. Real ones are far shorter.</summary>
    private const int LongestSq = 100;

    private static readonly TimeSpan LongestAbsence = TimeSpan.FromMinutes(15);

    private readonly Lock _gate = new();
    private readonly LoginKeys _keys = new();
    private readonly Dictionary<long, ClientLink> _links = [];
    private bool _isClosed;

    /// <inheritdoc cref="AccountStore.ServerId"/>
    public string ServerId => accounts.ServerId;

    /// <summary>
    /// Returns whether a game with this version of the content has to load newer content, because the server uses other
    /// prices and rewards.
    /// </summary>
    public Func<string, bool> IsContentOutdated { get; init; } = static _ => false;

    /// <summary>Whether the server still knows the key, even if a newer one has replaced it.</summary>
    public bool IsKey(string key)
    {
        lock (_gate)
        {
            return _keys.IsKnown(key);
        }
    }

    /// <summary>
    /// Changes a player without a command. Needs the key of the player's last login. Returns whether it succeeded.
    /// </summary>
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

    /// <summary>
    /// Removes players from memory who have had no connection for some time, so that absent players don't fill the
    /// memory.
    /// </summary>
    /// <param name="tell">Called with the account of each removed player.</param>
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

    /// <summary>
    /// Deletes the players who asked for it, at least a day after their time to change their mind has ended. Their
    /// games lose the connection and get a new player at the next login.
    /// </summary>
    /// <param name="time">The time that players have to cancel the deletion.</param>
    /// <returns>Whether players were deleted. The copy of the data still contains them then.</returns>
    public bool DeletePlayers(TimeSpan time)
    {
        var hasDeleted = false;
        Between(() =>
        {
            var now = clock.GetUtcNow();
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
                    // The time at which the player asked to be deleted has been corrected, so the game has to show a
                    // different remaining time.
                    account.Told.Clear();
                    TellPart(account, "values");
                }

                accounts.Save(account);
            }

            if (hasDeleted)
            {
                accounts.WipeDeleted();
            }
        });
        return hasDeleted;
    }

    /// <summary>
    /// Handles a message from a game. Returns false if the connection must be closed, for example because the game
    /// hasn't logged in or another connection has replaced this one.
    /// </summary>
    public bool Receive(ClientLink link, Amf message)
    {
        var name = message.GetString("rc");
        var sq = message.GetString("sq");
        if (name.Length == 0 || sq.Length is 0 or > LongestSq)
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
                // Don't answer, so that the game repeats the command. Otherwise a battle's result would be lost when
                // the disk is full.
                Log.Error($"#server# The command {name} can't be answered, since the players' data can't be used", error);
                account.Restore();
            }

            return true;
        }
    }

    /// <summary>Runs an action between two commands, unless the server is closed. Failures are only logged.</summary>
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

    /// <summary>Returns the players who are connected, and whether each of them is in a battle.</summary>
    internal List<(long Uid, bool IsFighting)> FindOnline()
    {
        lock (_gate)
        {
            return [.. _links.Select(static link => (link.Key, link.Value.Account is { } account && OpenFight.IsRunning(account)))];
        }
    }

    /// <summary>
    /// Returns the number of messages that were sent to the player's game since its login; 0 if it isn't connected.
    /// </summary>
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
    /// Sends an event to a player. If their game has lost its connection, it gets the latest events after reconnecting.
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
    /// Sends a part of the player's state that has changed without the game's knowledge. <see cref="ToldStates.Clear"/>
    /// must be called too, so that a game without a connection gets the whole state when it logs in again.
    /// </summary>
    public void TellPart(Account account, string part)
    {
        lock (_gate)
        {
            _links.GetValueOrDefault(account.Uid)?.Send(
                Message.Push("userInfo", new Amf { [part] = account.State[part] }, clock.GetUtcNow()));
        }
    }

    /// <summary>Waits for the running command, then closes the players' data.</summary>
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
        account.Pushes.LastCommand = clock.GetUtcNow().ToUnixTimeSeconds();
        if (account.NoteCommand())
        {
            accounts.Save(account);
        }

        // Each run of the game numbers its commands from 1.
        var id = commands.IsKept(name) ? Fingerprint.Of(message) : $"{account.Run} {sq}";
        if ((account.Answers.FirstOrDefault(answer => answer.Id == id) ?? accounts.FindAnswer(account, id)) is { } known)
        {
            var seasonEnd = rules.Refresh(account.State, clock.GetUtcNow());
            var state = StateParts.Since(message.GetDouble("state"), account, account.ChangedParts());
            accounts.Save(account);
            if (seasonEnd != null)
            {
                Push(account, "seasonEnd", seasonEnd);
            }

            Send(link, sq, known, state);
        }
        else
        {
            Carry(link, account, name, id, message);
        }
    }

    private void Carry(ClientLink link, Account account, string name, string id, Amf message)
    {
        var call = new Call(account, message, clock.GetUtcNow(), clock.GetElapsedTime(0))
        {
            // Older games report the version of their content only when they log in.
            IsContentOutdated = IsContentOutdated(message.GetString("v", account.Versions.Content)),
        };
        Answer answer;
        Amf state;
        try
        {
            Refresh(call);
            commands.Run(name, call);
            answer = call.ToAnswer(id);
            state = call.ChangesToTell();
            accounts.Save(account, answer);
        }
        catch (Exception error) when (error is not SqliteException || !commands.IsKept(name))
        {
            if (error is not Refusal)
            {
                Log.Error($"#server# The command {name} failed", error);
            }

            // The command's changes are undone here, but the game may already have made the same changes itself. So it
            // gets the whole state.
            call = new Call(account, message, call.Now, call.Uptime);
            answer = Refuse(call, id, error is Refusal ? error.Message : "SERVER_ERROR");
            state = StateParts.All(account.State);
        }

        account.Answers.Enqueue(answer);
        if (account.Answers.Count > MaxRecentAnswers)
        {
            account.Answers.Dequeue();
        }

        Send(link, message.GetString("sq"), answer, state, call.Followers);
    }

    /// <summary>
    /// Undoes a command and returns its refusal. What a new day or season has brought stays, because the game may have
    /// shown it already.
    /// </summary>
    private Answer Refuse(Call call, string id, string error)
    {
        call.Account.Restore();
        try
        {
            Refresh(call);
            accounts.Save(call.Account);
            return ToRefusal(call);
        }
        catch (Exception failure)
        {
            // For example, the disk is full. The new day or season comes with the next command.
            Log.Error("#server# A player's data can't be renewed after a refused command", failure);
            call.Account.Restore();
            return ToRefusal(new Call(call.Account, call.Request, call.Now, call.Uptime));
        }

        Answer ToRefusal(Call refused)
        {
            var answer = refused.ToAnswer(id);
            answer.Reply["err"] = error;

            // Some of the game's handlers also check this number, although the error text alone already marks the
            // command as refused.
            answer.Reply["errcode"] = 1;
            return answer;
        }
    }

    /// <summary>Updates the player's data to the present time, and reports a season that has ended.</summary>
    private void Refresh(Call call)
    {
        if (rules.Refresh(call.State, call.Now) is { } seasonEnd)
        {
            call.Push("seasonEnd", seasonEnd);
        }
    }

    /// <summary>
    /// Sends the reply, then the command's separate events, then the changed state. The state comes last, because it
    /// corrects what the game has calculated itself. For some commands, the state is part of the reply instead.
    /// </summary>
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
