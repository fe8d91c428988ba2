namespace Kesh.Net.Login;

/// <summary>
/// Thrown when a newer version of the game has changed a file that this one should read. Nothing is lost: the player
/// can continue after an update.
/// </summary>
public sealed class OutdatedGameException(string message) : IOException(message);
