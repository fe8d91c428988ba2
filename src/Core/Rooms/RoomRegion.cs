namespace Kesh.Core.Rooms;

/// <param name="Code">A short name such as "us".</param>
public sealed record RoomRegion(string Code)
{
    /// <summary>Time for a message to the region and back, in milliseconds; null if it hasn't been measured.</summary>
    public int? Ping { get; init; }
}
