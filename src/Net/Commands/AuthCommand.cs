using Kesh.Core.Amf3;
using Kesh.Net.Login;

namespace Kesh.Net.Commands;

/// <summary>Logs in to the game server. This command is never queued, so its number is always 0.</summary>
public sealed class AuthCommand(Session session, ClientIdentity identity, bool disableLoginFines) : CommandBase("auth")
{
    /// <summary>
    /// Text that identifies a reconnect; null for a login after a start or reload. It consists of the latest time that
    /// came from the server, in Unix seconds, and the next free command number.
    /// </summary>
    public string? ReconnectUniqId { get; init; }

    public bool IsReconnect => ReconnectUniqId != null;

    /// <summary>Identifies the run of the game. It stays the same when the game reloads or reconnects.</summary>
    internal string Run { get; set; } = "";

    protected override void AddFields(Amf body)
    {
        body["eid"] = (int)(session.Esrv?.Eid ?? 0);
        body["cid"] = session.Uid.ToString(System.Globalization.CultureInfo.InvariantCulture);
        body["key"] = Amf.Parse(session.Esrv?.Key);
        body["v"] = Amf.Parse(session.Esrv?.Tag);
        body["country"] = identity.Country;
        body["lang"] = Amf.Parse(session.Lang);
        body["deviceId"] = identity.DeviceId;
        body["version"] = identity.Build;
        body["platform"] = identity.Platform;
        body["http"] = Amf.Parse(false);
        body["reconnectUniqid"] = Amf.Parse(ReconnectUniqId);
        body["disableLoginFines"] = Amf.Parse(disableLoginFines);
        body["animations"] = identity.Animations;
        if (Run.Length > 0)
        {
            body["run"] = Run;
        }
    }
}
