/*
 * Gives Streams a channel whose subscribers run inside the raising call, with payload types
 * declared by Carries.
 */
namespace Kesh.Core.Events;

/// <summary>Commands of the developers' console and of test tools.</summary>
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
    [Carries("int")] UserImportNotFound,
    [Carries("VirtualTouchInfo")] AddVirtualTouch,
    /// <summary>
    /// The payload is a callback, so a subscriber can hand the list back to the raiser.
    /// </summary>
    [Carries("Action<List<FpsPhaseInfo>>")] GetFpsReport,
    [Carries("bool")] ShowFps,
    CloseAllPopups,
    WindRound,
    KillOpponentUnits,
}
