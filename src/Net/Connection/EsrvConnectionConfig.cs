using Kesh.Net.Login;

namespace Kesh.Net.Connection;

/// <summary>The login answer and the callbacks that a connection needs. All callbacks run on the main thread.</summary>
public sealed class EsrvConnectionConfig
{
    public required Session Session { get; init; }

    /// <summary>Called when a transport is ready to send.</summary>
    public required Action OnConnectionCreated { get; init; }

    /// <summary>Called when no transport could connect.</summary>
    public required Action<Exception> OnCreateConnectionError { get; init; }

    /// <summary>Called with the error when a running transport has failed.</summary>
    public required Action<string> OnTransportError { get; set; }
}
