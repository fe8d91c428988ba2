/*
 * Turns developer input into console actions and records facts about the device. Initialize
 * subscribes to errors, shakes and touch counts and puts the device's data on watch; from then on,
 * each Tick first updates the frame rate extremes and then reads the keyboard. All ways to open
 * the console meet in ToggleConsoleWindow, and the hot keys pass command texts to DebugLogConsole,
 * which parses and runs them. The subscriptions live in one disposable that Dispose ends.
 */
using System.Runtime.InteropServices;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.DevTools;

/// <summary>
/// Keys and gestures for developers. The Q key, four fingers on the screen or shaking the device open and close the
/// in-game console. While the console is on top, other keys start and end fights or open the log.
/// </summary>
public sealed class DebugController(AppContext appContext, Stage stage, GameOptions options) : IInitializable, ITickable, IDisposable
{
    private const int FingersForTerminal = 4;
    private const float PauseBeforeWin = 3f;
    private const int HighestFps = 60;

    private readonly CompositeDisposable _disposable = [];
    /// <summary>
    /// The extremes start at the opposite ends of the int range, so that the first measured average
    /// replaces both.
    /// </summary>
    private int _minFps = int.MaxValue;
    private int _maxFps = int.MinValue;

    public static void ToggleConsoleWindow()
    {
        if (ScreenType.Console.IsTop())
        {
            ScreenType.Console.Close();
        }
        else
        {
            ScreenType.Console.Open(unique: true);
        }
    }

    public void Initialize()
    {
        Streams.AddRange(
            _disposable,
            Streams.Subscribe<string>(UiEvent.DevCriticalError, TellError),
            Streams.Subscribe(UiEvent.DeviceShaken, ToggleConsoleWindow),
            Streams.Subscribe<int>(UiEvent.TouchCountChanged, static count =>
            {
                // The count must match exactly: an event with three or five fingers does nothing
                // here.
                if (count == FingersForTerminal)
                {
                    ToggleConsoleWindow();
                }
            }));
        Log.Watch("deviceModel", RuntimeInformation.RuntimeIdentifier);
        Log.Watch("processorType", RuntimeInformation.ProcessArchitecture);
        // Shifting by 20 bits divides the bytes by 1,048,576, so 8,589,934,592 bytes are shown as
        // 8192MB.
        Log.Watch("systemMemorySize", $"{GC.GetGCMemoryInfo().TotalAvailableMemoryBytes >> 20}MB RAM");
        Log.Watch("processorCount", $"{Environment.ProcessorCount} cores");
        Log.Watch("operatingSystem", RuntimeInformation.OSDescription);
        WatchGraphics().Forget("#dev# Watching the graphics device");
    }

    public void Tick()
    {
        // This comes before the check for typing, so that frame rates are also measured while
        // someone writes text.
        WatchFps();
        var keyboard = stage.Keyboard;
        // Without this check, a letter typed into a text field, such as a q, would also toggle the
        // console or start a command.
        if (keyboard.WasTyping)
        {
            return;
        }

        if (keyboard.WasPressed(Key.Q))
        {
            ToggleConsoleWindow();
        }

        if (ScreenType.Console.IsTop())
        {
            TakeHotKey(keyboard);
        }
    }

    public void Dispose() => _disposable.Dispose();

    private static void TakeHotKey(KeyboardInput keyboard)
    {
        // The branches exclude each other, so at most one command starts per frame; if several
        // keys are pressed at once, the one checked first wins.
        if (keyboard.WasPressed(Key.D1))
        {
            DebugLogConsole.Run("pve");
        }
        else if (keyboard.WasPressed(Key.D2))
        {
            DebugLogConsole.Run("pve_2x2");
        }
        else if (keyboard.WasPressed(Key.E))
        {
            FightAndWin().Forget("#console# A fight that is won");
        }
        else if (keyboard.WasPressed(Key.W))
        {
            DebugLogConsole.Run(keyboard.IsCommandHeld ? "win_round" : "win");
        }
        else if (keyboard.WasPressed(Key.L))
        {
            DebugLogConsole.Run("quit");
        }
        else if (keyboard.WasPressed(Key.T))
        {
            ScreenType.Console.Close();
            ScreenType.ConsoleLog.Open();
        }
    }

    private static async Task FightAndWin()
    {
        // The win must come after the fight has begun, so this waits for the task of the first
        // command and then three more seconds.
        await DebugLogConsole.ExecuteCommand("pve");
        await Waits.WaitSecondsRealtime(PauseBeforeWin);
        await DebugLogConsole.ExecuteCommand("win");
    }

    private static void TellError(string error)
    {
        Log.Error(error);
        ScreenType.PopupAlert.Open(new AlertContext("DevCriticalError!", error, null));
    }

    private async Task WatchGraphics()
    {
        var (device, version) = await options.Graphics;
        Log.Watch("graphicsDeviceName", device);
        Log.Watch("graphicsDeviceVersion", version);
    }

    private void WatchFps()
    {
        // The extremes are not reset, so a value from a half-filled buffer or from the loading
        // screen would distort them for as long as this object exists.
        if (!appContext.Fps.IsFull() || ScreenType.LoadingSplashScreen.IsTop())
        {
            return;
        }

        // Rounds before limiting: 58.7 becomes 59, and 61.2 becomes 61 and then 60. Whole numbers
        // also keep tiny changes from being reported as new extremes.
        var average = Math.Clamp((int)MathF.Round(appContext.AverageFps), 0, HighestFps);
        if (average < _minFps)
        {
            _minFps = average;
            Log.Watch("minFps", average);
        }

        if (average > _maxFps)
        {
            _maxFps = average;
            Log.Watch("maxFps", average);
        }
    }
}
