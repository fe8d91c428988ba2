using System.Text.Json;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>What a player in a process of his own is to do.</summary>
/// <param name="AuthUrl">Where he logs in.</param>
/// <param name="Folder">Of his files.</param>
/// <param name="ContentFolder">What comes with his game.</param>
/// <param name="ClockFile">Of a <see cref="SharedClock"/>.</param>
/// <param name="Number">Of this game there.</param>
/// <param name="RoomPort">A relay before the rooms; 0 for none.</param>
/// <param name="Crash">Where the process ends by itself.</param>
/// <param name="KeepsRounds">As a master he tells nobody else of a round's begin.</param>
public sealed record PlayerOrders(
    string AuthUrl, string Folder, string ContentFolder, string ClockFile, int Number, int RoomPort, Crash Crash,
    bool KeepsRounds = false)
{
    private const string Variable = "KESH_PLAYER_ORDERS";

    public static PlayerOrders? Read() =>
        Environment.GetEnvironmentVariable(Variable) is { } text ? JsonSerializer.Deserialize<PlayerOrders>(text) : null;

    public void Write(IDictionary<string, string?> environment) => environment[Variable] = JsonSerializer.Serialize(this);
}
