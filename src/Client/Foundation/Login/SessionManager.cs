using Kesh.Core.Time;
using Kesh.Net.Login;

namespace Kesh.Client.Foundation.Login;

/// <summary>Keeps the answer to the last login and hands out what others need of it.</summary>
public sealed class SessionManager(Auth auth, ServerTime serverTime)
{
    /// <summary>None before the first login.</summary>
    public Session? Session { get; private set; }

    /// <summary>Throws on damaged text and on an answer without addresses, such as a refusal.</summary>
    public void Parse(string json)
    {
        var session = Session.FromJson(json);
        var content = session.Content?.ContentUrl ?? throw new FormatException($"The login was refused: {session.Error}");
        var settings = session.Settings ?? throw new FormatException("The answer to the login has no settings");
        if (session.Esrv == null)
        {
            throw new FormatException("The answer to the login has no game server");
        }

        Session = session;
        auth.ContentUrl = content.OriginalString;
        auth.LogsUploadUrl = settings.SendLogsUrl?.OriginalString;
        if (session.CurrentTime > 0)
        {
            serverTime.SetServerTimestamp(session.CurrentTime);
        }
    }
}
