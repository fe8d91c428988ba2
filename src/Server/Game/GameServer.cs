using System.Security.Cryptography;
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Runtime;
using Kesh.Server.Accounts;

namespace Kesh.Server.Game;

/// <summary>
/// Takes the commands of all players, one after the other, and answers every one of them. A command that comes again
/// gets the reply of the first time.
/// </summary>
public sealed class GameServer(AccountStore accounts, CommandTable commands, IPlayerRules rules, TimeProvider clock)
    : IDisposable
{
    private readonly Lock _gate = new();
    private readonly Dictionary<long, string> _keys = [];
    private readonly Dictionary<long, ClientLink> _links = [];
    private bool _isClosed;

    /// <summary>The number of the device's account, and a new key without which nobody gets into it.</summary>
    public (long Uid, string Key) Login(string device)
    {
        lock (_gate)
        {
            ObjectDisposedException.ThrowIf(_isClosed, this);
            var account = accounts.FindOrCreate(device, uid => rules.Create(uid, clock.GetUtcNow()));
            var key = Convert.ToHexString(RandomNumberGenerator.GetBytes(16));
            _keys[account.Uid] = key;
            return (account.Uid, key);
        }
    }

    public bool IsKey(string key)
    {
        lock (_gate)
        {
            return _keys.Values.Any(known => Same(known, key));
        }
    }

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
                return LogIn(link, message);
            }

            if (link.Account is not { } account || _links.GetValueOrDefault(account.Uid) != link)
            {
                return false;
            }

            if (account.LastSq == sq)
            {
                SendLast(link, account, account.MayHaveMissedFollowers);
                return true;
            }

            Carry(link, account, name, sq, message);
            return true;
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

    private static bool Same(string known, string given) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(known), Encoding.UTF8.GetBytes(given));

    private bool LogIn(ClientLink link, Amf message)
    {
        var uid = message.GetLong("cid");
        if (!_keys.TryGetValue(uid, out var key) || !Same(key, message.GetString("key")))
        {
            Log.Warning($"#server# A login for {uid} without its key was refused");
            var refused = Call.AnswerTo(message, clock.GetUtcNow());
            refused["rs"] = Amf.Parse(false);
            link.Send(refused);
            return true;
        }

        var account = accounts.Find(uid)!;
        var isNewRun = message.GetString("reconnectUniqid").Length == 0;
        if (_links.GetValueOrDefault(uid) is { } other && other != link)
        {
            if (isNewRun)
            {
                other.Send(new Amf { ["ev"] = Amf.Parse(new[] { new Amf { ["ec"] = "newLogin" } }) });
            }

            other.Close();
        }

        rules.Refresh(account.State, clock.GetUtcNow());
        account.MayHaveMissedFollowers = !isNewRun;
        if (isNewRun)
        {
            accounts.ForgetLastCommand(account);
        }
        else
        {
            accounts.Save(account);
        }

        link.Begin();
        link.Account = account;
        _links[uid] = link;
        var call = new Call(account, message, clock.GetUtcNow());
        call.Push("userInfo", account.State);
        var reply = call.Reply();
        reply["rs"] = Amf.Parse(true);
        link.Send(reply);
        return true;
    }

    private void Carry(ClientLink link, Account account, string name, string sq, Amf message)
    {
        var call = new Call(account, message, clock.GetUtcNow());
        try
        {
            rules.Refresh(account.State, call.Now);
            commands.Run(name, call);
            (account.LastSq, account.LastReply) = (sq, ClientLink.Frame(call.Reply()));
            accounts.Save(account);
        }
        catch (Exception error)
        {
            if (error is not Refusal)
            {
                Log.Error($"#server# The command {name} failed", error);
            }

            account.Restore();
            call = new Call(account, message, clock.GetUtcNow());
            call.PushAfterwards("userInfo", account.State);
            var reply = call.Reply();
            reply["err"] = error is Refusal ? error.Message : "SERVER_ERROR";
            (account.LastSq, account.LastReply) = (sq, ClientLink.Frame(reply));
        }

        account.LastFollowers = [.. call.Followers.Select(ClientLink.Frame)];
        SendLast(link, account, withFollowers: true);
    }

    private static void SendLast(ClientLink link, Account account, bool withFollowers)
    {
        link.SendFrame(account.LastReply!);
        foreach (var follower in withFollowers ? account.LastFollowers : [])
        {
            link.SendFrame(follower);
        }

        account.MayHaveMissedFollowers = false;
    }
}
