namespace Kesh.Core.Rooms;

/// <param name="Code">Such as "us".</param>
public sealed record RoomRegion(string Code)
{
    /// <summary>Milliseconds there and back; none until it was measured.</summary>
    public int? Ping { get; init; }
}
