using Kesh.Client.App;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>Commands given at the start: they bring the game into any state.</summary>
public static class CommandLine
{
    private const float LongestStart = 60f;

    /// <summary>What a command brings may arrive a little after its reply.</summary>
    private const float Pause = 0.25f;

    /// <summary>Runs them one after the other, each when home or a battle stands: some start the game anew.</summary>
    public static async Task Run(IEnumerable<string> commands)
    {
        var appContext = ConsoleCommands.Get<AppContext>();
        var clock = FrameLoop.Current.Clock;
        foreach (var command in commands)
        {
            var latest = clock.RealTime + LongestStart;
            await Waits.WaitForCondition(() => Stands(appContext) || clock.RealTime > latest);
            if (!Stands(appContext))
            {
                Log.Error($"#console# There is neither home nor a battle in which \"{command}\" could run");
                return;
            }

            await DebugLogConsole.ExecuteCommand(command);
            await Waits.WaitSecondsRealtime(Pause);
        }
    }

    private static bool Stands(AppContext appContext) =>
        appContext.TopScreen.Value is not (ScreenType.Undefined or ScreenType.MainLoadingSplashScreen or ScreenType.LoadingSplashScreen
            or ScreenType.Waiting)
        && appContext.AppPhase.Value switch
        {
            AppPhase.Base => ScreenType.Home.IsOpened(),
            AppPhase.Battle => ScreenType.HudNew.IsOpened(),
            _ => false,
        };
}
