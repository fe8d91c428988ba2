namespace Kesh.Net.Http;

/// <summary>A request that brought no answer with status 200; the message says why.</summary>
public sealed class HttpRequestFailed(string message) : Exception(message);
