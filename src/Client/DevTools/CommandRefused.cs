namespace Kesh.Client.DevTools;

/// <summary>
/// Thrown by a command that can't do what it was asked for. The message says why, and the stack trace isn't logged.
/// </summary>
internal sealed class CommandRefused(string message) : Exception(message);
