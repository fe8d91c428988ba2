using System.Diagnostics;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>Commands given at the start: they bring the game into any state.</summary>
public static class CommandLine
{
    /// <summary>On the wall's clock: servers don't hurry with a simulated one.</summary>
    private const double LongestStart = 60;

    /// <summary>What a command brings may arrive a little after its reply.</summary>
    private const float Pause = 0.25f;

    /// <summary>Home's own screen and those that take its place.</summary>
    private static readonly ScreenType[] Tabs = [ScreenType.Home, ScreenType.Deck, ScreenType.Bank];

    /// <summary>They close the battle's own screen, and wait for the player.</summary>
    private static readonly ScreenType[] Results =
    [
        ScreenType.FightFinishDuel, ScreenType.FightFinish, ScreenType.FightRewardsDuel, ScreenType.FightRewardsCoop, ScreenType.PveSelection,
    ];

    /// <summary>
    /// Runs them one after the other, each when home or a battle stands: some start the game anew. Ends when it stands again.
    /// </summary>
    /// <returns>False if one failed.</returns>
    public static async Task<bool> Run(IReadOnlyList<string> commands)
    {
        var areDone = true;
        foreach (var command in commands)
        {
            if (!await WaitForGame())
            {
                Log.Error($"#console# There is neither home nor a battle in which \"{command}\" could run");
                return false;
            }

            areDone &= await DebugLogConsole.ExecuteCommand(command);
            await Waits.WaitSecondsRealtime(Pause);
        }

        if (commands.Count > 0)
        {
            await WaitForGame();
        }

        return areDone;
    }

    /// <summary>False when it takes too long.</summary>
    private static async Task<bool> WaitForGame()
    {
        var (appContext, wait) = (ConsoleCommands.Get<AppContext>(), Stopwatch.StartNew());
        await Waits.WaitForCondition(() => Stands(appContext) || wait.Elapsed.TotalSeconds > LongestStart);
        return Stands(appContext);
    }

    private static bool Stands(AppContext appContext) =>
        appContext.TopScreen.Value is not (ScreenType.Undefined or ScreenType.MainLoadingSplashScreen or ScreenType.LoadingSplashScreen
            or ScreenType.Waiting)
        && appContext.AppPhase.Value switch
        {
            AppPhase.Base => Array.Exists(Tabs, static screen => screen.IsOpened()),
            AppPhase.Battle => ScreenType.HudNew.IsOpened() || Array.Exists(Results, static screen => screen.IsOpened()),
            _ => false,
        };
}
