namespace Kesh.Core.Rooms;

/// <summary>A client as the members of its room see it. The room client keeps it up to date.</summary>
public sealed class RoomPlayer(string userId)
{
    private readonly Dictionary<string, object> _properties = [];

    public string UserId => userId;

    /// <summary>The game server's number of the player; 0 while unknown. Of other members the room service vouches for it.</summary>
    public int Uid => _properties.GetValueOrDefault(RoomProperties.UserId) is int uid ? uid : 0;

    public bool IsMasterClient { get; set; }

    public IReadOnlyDictionary<string, object> Properties => _properties;

    public void SetProperty(string key, object value) => _properties[key] = value;
}
