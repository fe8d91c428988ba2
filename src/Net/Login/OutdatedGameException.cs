namespace Kesh.Net.Login;

/// <summary>A newer game has written what this one should read. Nothing is lost: whoever updates this one goes on.</summary>
public sealed class OutdatedGameException(string message) : IOException(message);
