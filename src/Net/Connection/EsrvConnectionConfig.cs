using Kesh.Net.Login;

namespace Kesh.Net.Connection;

/// <summary>What one connection needs to know, and whom it tells. All callbacks come on the main thread.</summary>
public sealed class EsrvConnectionConfig
{
    public required Session Session { get; init; }

    /// <summary>A transport can send.</summary>
    public required Action OnConnectionCreated { get; init; }

    /// <summary>No transport could be started.</summary>
    public required Action<Exception> OnCreateConnectionError { get; init; }

    /// <summary>A running transport failed; it is closed already.</summary>
    public required Action<string> OnTransportError { get; set; }
}
