namespace Kesh.Content;

/// <summary>The reason why a player was sent home from a battle, or before it could begin.</summary>
public enum BattleErrorType
{
    Unknown = 0,
    CoopMatchingError = 1,
    BackgroundLimit = 2,
    ConnectionError = 3,
    CollapseLimit = 4,
}
