/*
 * Registers the console commands that measure the running game. Some only raise an event, some
 * attach a lasting object to the scene manager that goes on writing to the log, and the FPS
 * commands collect their text through Report, which LogCommands can then upload.
 */
using Kesh.Client.DevTools.Measuring;
using Kesh.Client.Foundation;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that show frame rates, memory, touches and the places of buttons.</summary>
internal static class MeasuringCommands
{
    private const int MostBattles = 100;

    private static bool _showFps;

    public static void Register()
    {
        // Starts the switch from off again at each registration, so the first show_fps after it
        // raises true, the second false.
        _showFps = false;
        Add("show_touches", "show touches", static () => Streams.Raise(UiEvent.ShowTouches));
        Add("tell_buttons", "write into the log where the buttons of each screen are", TellButtons);
        Add("tell_frames", "write into the log how long frames take", TellFrames);
        Add("show_fps", "Show fps", static () => Streams.Raise(DebugEvent.ShowFps, _showFps = !_showFps));
        Add("log_fps_data", "Log FPS history for current session", static () => Report());
        Add("log_memory", "log the memory at home and in N battles between bots", LogMemory);
        Add("upload_fps_data", "Upload FPS history for current session", static () => LogCommands.Upload(Report()));
    }

    private static void Add(string name, string help, Delegate method) =>
        ConsoleCommands.Add(name, help, method, ConsoleCategory.Common, ConsoleSection.Tools);

    /// <summary>
    /// The checks run in this order: first the number, then the phase. 0 is allowed, 100 is the
    /// highest, and 101 is refused even at home.
    /// </summary>
    private static Task LogMemory(int battles) =>
        battles is < 0 or > MostBattles ? throw new CommandRefused($"It plays 0 to {MostBattles} battles")
        : ConsoleCommands.Get<AppContext>().AppPhase.Value != AppPhase.Base ? throw new CommandRefused("It begins at home")
        : new MemoryReport().Run(battles);

    private static void TellButtons()
    {
        // Adds the teller only if there is none yet, so repeating the command doesn't attach a
        // second one that would write the same lines again. TellFrames works likewise.
        var lasting = ConsoleCommands.Get<SceneManager>().Lasting;
        _ = lasting.Get<ButtonTeller>() ?? lasting.Add(new ButtonTeller(ConsoleCommands.Get<AppContext>()));
    }

    private static void TellFrames()
    {
        var lasting = ConsoleCommands.Get<SceneManager>().Lasting;
        _ = lasting.Get<FrameTeller>() ?? lasting.Add(new FrameTeller());
    }

    private static string Report()
    {
        var text = "";
        // Sends a callback with the event, and whoever has the data calls it with the phases. The
        // text is read right after Raise, so the callback must have run by then; without an answer
        // the text stays empty.
        Streams.Raise<Action<List<FpsPhaseInfo>>>(DebugEvent.GetFpsReport, phases => text = $"FPS Report\n{string.Join('\n', phases)}");
        ConsoleCommands.Tell(text);
        return text;
    }
}
