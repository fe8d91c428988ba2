using Kesh.Core.Time;
using Kesh.Net.Login;

namespace Kesh.Client.Foundation.Login;

/// <summary>
/// Keeps the response to the latest login. Passes its addresses to <see cref="Auth"/> and its time to
/// <see cref="ServerTime"/>.
/// </summary>
public sealed class SessionManager(Auth auth, ServerTime serverTime)
{
    /// <summary>The response to the latest successful login; null before the first one.</summary>
    public Session? Session { get; private set; }

    /// <summary>Reads the response to a login. Throws if the text is damaged or the login was refused.</summary>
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
