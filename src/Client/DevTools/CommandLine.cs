using System.Diagnostics;
using Kesh.Client.Foundation;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>Runs several commands in a row, to bring the game into any state.</summary>
public static class CommandLine
{
    /// <summary>
    /// Maximum time to wait until the game is ready, in seconds. This is real time, because a simulated clock can run
    /// much faster than servers answer.
    /// </summary>
    private const double LongestStart = 60;

    /// <summary>
    /// Time to wait after each command, in seconds, because its effects may arrive shortly after the reply.
    /// </summary>
    private const float Pause = 0.25f;

    /// <summary>The windows of the home scene's tabs.</summary>
    private static readonly ScreenType[] Tabs = [ScreenType.Home, ScreenType.Deck, ScreenType.Bank];

    /// <summary>Windows that are shown at the end of a battle, when its main window is already closed.</summary>
    private static readonly ScreenType[] Results =
    [
        ScreenType.FightFinishDuel, ScreenType.FightFinish, ScreenType.FightRewardsDuel, ScreenType.FightRewardsCoop, ScreenType.Reward,
        ScreenType.PveSelection,
    ];

    /// <summary>
    /// Runs the commands one after another. Before each command and after the last one, waits until the home screen or
    /// a battle is ready, because some commands reload the game.
    /// </summary>
    /// <returns>Whether all commands have succeeded.</returns>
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

    /// <summary>Waits until the home screen or a battle is ready. Returns false if that takes too long.</summary>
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
