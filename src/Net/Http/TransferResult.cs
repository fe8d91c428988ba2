namespace Kesh.Net.Http;

/// <summary>How a transfer ended. The numbers are established error codes.</summary>
public enum TransferResult
{
    Ok = 0,
    CouldNotResolveHost = 6,
    CouldNotConnect = 7,
    OperationTimedOut = 28,
    SslConnectError = 35,
    TransferFailed = 56,
}
