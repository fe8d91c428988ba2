namespace Kesh.Net.Http;

/// <summary>Thrown when a request fails or its answer has the wrong status. The message says why.</summary>
public sealed class HttpRequestFailed(string message) : Exception(message);
