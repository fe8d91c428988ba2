namespace Kesh.Net.Login;

/// <summary>
/// Thrown when the game can't use a file because a newer version of the game has changed it. Nothing is lost: the
/// player can continue after an update.
/// </summary>
public sealed class OutdatedGameException(string message) : IOException(message);
