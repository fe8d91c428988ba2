namespace Kesh.Testing;

/// <param name="GetAuthUrl">Returns the address at which the player logs in.</param>
/// <param name="Folder">Folder for the player's files.</param>
/// <param name="ContentFolder">Folder with the content that comes with the game.</param>
/// <param name="Clock">Clock that all games and the server share.</param>
/// <param name="CountTold">
/// Returns the number of messages that the game server has sent to a player since their login.
/// </param>
/// <param name="Line">The game's line to the rooms' server.</param>
/// <param name="Seed">Seed for the player's random actions.</param>
public sealed record SeparateGameSetup(
    Func<string> GetAuthUrl, string Folder, string ContentFolder, TimeProvider Clock, Func<long, int> CountTold, SimulatedLine Line, int Seed);
