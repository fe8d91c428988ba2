namespace Kesh.Server.Game;

/// <summary>
/// Thrown by a command that can't be carried out. All its changes to the player are undone, and the game receives the
/// error and the whole state.
/// </summary>
public sealed class Refusal(string error) : Exception(error);
