namespace Kesh.Net.Http;

/// <summary>Thrown when a request fails or its answer can't be used. The message says why.</summary>
public sealed class HttpRequestFailed(string message) : Exception(message);
