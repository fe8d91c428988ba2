namespace Kesh.Server.Game;

/// <summary>
/// Thrown by a command that can't be carried out. Nothing of what it did stays; the player gets the error and is set
/// right.
/// </summary>
public sealed class Refusal(string error) : Exception(error);
