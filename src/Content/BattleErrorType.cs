namespace Kesh.Content;

/// <summary>The reason why a battle ended without a result.</summary>
public enum BattleErrorType
{
    Unknown = 0,
    CoopMatchingError = 1,
    BackgroundLimit = 2,
    ConnectionError = 3,
    CollapseLimit = 4,
}
