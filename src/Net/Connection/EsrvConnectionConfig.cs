using Kesh.Net.Login;

namespace Kesh.Net.Connection;

/// <summary>The login answer and the callbacks that a connection needs. All callbacks run on the main thread.</summary>
public sealed class EsrvConnectionConfig
{
    public required Session Session { get; init; }

    /// <summary>Called when a transport is ready to send.</summary>
    public required Action OnConnectionCreated { get; init; }

    /// <summary>
    /// Called when TCP couldn't connect and the login answer has no address for HTTP. If there is one, HTTP is used,
    /// and its failures are reported to <see cref="OnTransportError"/>.
    /// </summary>
    public required Action<Exception> OnCreateConnectionError { get; init; }

    /// <summary>
    /// Called with the error when a transport has failed after <see cref="OnConnectionCreated"/>. Over HTTP, also
    /// called when a command isn't answered in time.
    /// </summary>
    public required Action<string> OnTransportError { get; set; }
}
