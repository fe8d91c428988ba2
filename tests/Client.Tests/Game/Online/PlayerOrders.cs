using System.Text.Json;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>Instructions for a player's game in its own process.</summary>
/// <param name="AuthUrl">Address of the server's login.</param>
/// <param name="Folder">Folder with the player's files.</param>
/// <param name="ContentFolder">Folder with the game's content.</param>
/// <param name="ClockFile">File of the <see cref="SharedClock"/>.</param>
/// <param name="Number">Index of this game in the clock that all processes share.</param>
/// <param name="RoomPort">Port of a relay in front of the rooms' server; 0 to connect without a relay.</param>
/// <param name="Crash">Moment at which the game fails on purpose.</param>
/// <param name="KeepsRounds">
/// Whether the game, when it is the master, starts new rounds only for its own player.
/// </param>
public sealed record PlayerOrders(
    string AuthUrl, string Folder, string ContentFolder, string ClockFile, int Number, int RoomPort, Crash Crash,
    bool KeepsRounds = false)
{
    private const string Variable = "KESH_PLAYER_ORDERS";

    public static PlayerOrders? Read() =>
        Environment.GetEnvironmentVariable(Variable) is { } text ? JsonSerializer.Deserialize<PlayerOrders>(text) : null;

    public void Write(IDictionary<string, string?> environment) => environment[Variable] = JsonSerializer.Serialize(this);
}
