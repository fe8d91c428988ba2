using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>All that developers can type, right and wrong, in one game that goes on.</summary>
public sealed class EveryCommandTests : GameFixture
{
    /// <summary>They end the process.</summary>
    private static readonly string[] Deadly = ["crash_native", "crash_native_fatal"];

    /// <summary>Where "1" for every argument would be wrong.</summary>
    private static readonly Dictionary<string, string> Sound = new()
    {
        ["open"] = "Quests", ["open_url"] = "http://127.0.0.1/", ["tweak"] = "SkipRateUsPopup 1", ["video"] = "Play",
        ["run_preconf_fight"] = "901", ["run_room_info_conf"] = "911", ["run_tutorial_fight_by_name"] = "\"01_first_fight\"",
        ["add_offer_by_id"] = "102", ["fake_socket_port"] = "0", ["main_menu_bank"] = "0", ["chest"] = "1 0",
    };

    [Fact]
    public void Commands_do_what_they_are_asked_for_or_say_why_not()
    {
        StartAtHome();
        var faults = new List<string>();
        foreach (var command in DebugLogConsole.All.Where(command => !Deadly.Contains(command.Name) && !command.Name.StartsWith("test_", StringComparison.Ordinal)).ToList())
        {
            var count = command.ParameterNames.Length;
            Try(Sound.TryGetValue(command.Name, out var sound) ? $"{command.Name} {sound}" : Fill("1"), isSound: true);
            if (count > 0)
            {
                Try(command.Name, isSound: false);
                Try(Fill("987654321"), isSound: false);
                Try(Fill("-1"), isSound: false);
            }

            string Fill(string argument) => DebugLogConsole.Write(command.Name, Enumerable.Repeat(argument, count));
        }

        Assert.True(faults.Count == 0, string.Join('\n', faults));

        void Try(string text, bool isSound)
        {
            var before = Log.Length;
            var running = DebugLogConsole.ExecuteCommand(text);
            Until(() => running.IsCompleted, text);
            StepSeconds(0.5f);
            var told = Log[before..];
            faults.AddRange(told.Where(line => line.Contains("\n   at ", StringComparison.Ordinal) && !IsNoFault(line)));
            if (isSound && !running.Result && !told.Any(IsNoFault))
            {
                faults.Add($"{text} was refused: {string.Join(" | ", told.Where(static line => line.StartsWith("#console#", StringComparison.Ordinal)))}");
            }

            ComeBack();
        }
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>A new player has no chests and rewards to take.</summary>
    private static bool IsNoFault(string line) =>
        line.Contains("The server refuses", StringComparison.Ordinal) || line.Contains("crash_engine", StringComparison.Ordinal);

    private void ComeBack()
    {
        Tweaks.Instance.DisableAll();
        (Tweaks.Instance.SkipPopupsOnStart, Tweaks.Instance.FightSpeedFactor) = (true, 1f);
        if (Project.AppContext is not { AppPhase.Value: AppPhase.Base, TopScreen.Value: ScreenType.Home } || !ScreenType.Home.IsOpened())
        {
            var running = CommandLine.Run(["quit", "close_all_popups", "main_menu_home"]);
            Until(() => running.IsCompleted, "the way back");
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened(), "home");
        }
    }
}
