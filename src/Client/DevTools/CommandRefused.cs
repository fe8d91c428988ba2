namespace Kesh.Client.DevTools;

/// <summary>A command can't do what it was asked for. The message says why; where it happened is of no interest.</summary>
internal sealed class CommandRefused(string message) : Exception(message);
