namespace Kesh.Testing;

/// <param name="Name">Of the player.</param>
/// <param name="AuthUrl">Where he logs in.</param>
/// <param name="Folder">Of his files.</param>
/// <param name="ContentFolder">What comes with his game.</param>
/// <param name="Clock">Of all games and the server.</param>
/// <param name="CountTold">Messages that the game server has sent to a player.</param>
/// <param name="Line">To the rooms.</param>
/// <param name="Seed">Of what he does by chance.</param>
public sealed record SeparateGameSetup(
    string Name, string AuthUrl, string Folder, string ContentFolder, TimeProvider Clock, Func<long, int> CountTold, IRoomLine Line, int Seed);
