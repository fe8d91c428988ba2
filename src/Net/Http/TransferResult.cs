namespace Kesh.Net.Http;

/// <summary>How an HTTP request ended. The numbers are the error codes of curl.</summary>
public enum TransferResult
{
    Ok = 0,
    CouldNotResolveHost = 6,
    CouldNotConnect = 7,
    OperationTimedOut = 28,
    SslConnectError = 35,
    TransferFailed = 56,
}
