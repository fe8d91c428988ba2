namespace Kesh.Core.Rooms;

/// <summary>A member of a room. The room client keeps it up to date until the member leaves.</summary>
public sealed class RoomPlayer(string userId)
{
    private readonly Dictionary<string, object> _properties = [];

    public string UserId => userId;

    /// <summary>
    /// The player's id on the game's server; 0 if unknown. Other players can't fake theirs, because the rooms' server
    /// sets it.
    /// </summary>
    public int Uid => _properties.GetValueOrDefault(RoomProperties.UserId) is int uid ? uid : 0;

    public bool IsMasterClient { get; set; }

    public IReadOnlyDictionary<string, object> Properties => _properties;

    public void SetProperty(string key, object value) => _properties[key] = value;
}
