namespace Kesh.Content;

/// <summary>Why a battle ended early or couldn't begin.</summary>
public enum BattleErrorType
{
    Unknown = 0,
    CoopMatchingError = 1,
    BackgroundLimit = 2,
    ConnectionError = 3,
    CollapseLimit = 4,
}
