namespace Kesh.Client.DevTools;

/// <summary>
/// Thrown by a command that can't do what it was asked for. The console reports only the message, which says why, and
/// logs the error that caused the refusal, if there is one.
/// </summary>
internal sealed class CommandRefused(string message, Exception? cause = null) : Exception(message, cause);
