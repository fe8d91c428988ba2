namespace Kesh.Core.Events;

/// <summary>
/// Orders of the developer console and of test tools.
/// The comment behind a member names its payload; without one it is raised bare.
/// </summary>
[Channel(Delivery.Direct)]
public enum DebugEvent
{
    Undefined,
    WinFight,
    LoseFight,
    DrawFight,
    GoBack,
    UseBattleCard,
    DisableUiObjects,
    UserImportNotFound, // int
    AddVirtualTouch, // VirtualTouchInfo
    GetFpsReport, // Action<List<FpsPhaseInfo>>
    ShowFps, // bool
    CloseAllPopups,
    WindRound,
    KillOpponentUnits,
}
