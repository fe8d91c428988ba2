/*
 * Runs the console's commands in a started game, at home and in a battle, and tells a refusal with
 * a reason from a crash. WriteSound and Write build the command lines, and Try runs one, reads
 * what was added to the log and records faults in _faults. The two tests that loop over Commands
 * check that list only at their end, so one run can report the faults of many commands. ComeBack
 * resets the tweaks and returns to the home screen, so that the next command starts from a known
 * state.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Runs the developers' commands in the whole game, with valid and invalid arguments.</summary>
public sealed class EveryCommandTests : GameFixture
{
    /// <summary>Commands that end the process.</summary>
    private static readonly string[] Deadly = ["crash_native", "crash_native_fatal"];

    /// <summary>Commands that work only in battles.</summary>
    private static readonly string[] OfBattles =
    [
        "show_fight_rewards", "quit", "win", "lose", "draw", "win_round", "kill_opponent_units", "use_card", "room", "leaveroom", "closeroom",
    ];

    /// <summary>Valid arguments for some commands. The others are tried with "1".</summary>
    private static readonly Dictionary<string, string> Sound = new()
    {
        ["open"] = "Quests", ["open_url"] = "http://127.0.0.1/", ["tweak"] = "SkipRateUsPopup 1", ["video"] = "Play",
        ["run_preconf_fight"] = "901", ["run_room_info_conf"] = "911", ["run_tutorial_fight_by_name"] = "first_fight",
        ["fake_socket_port"] = "0", ["main_menu_bank"] = "0", ["testify"] = "main_road",
        ["testify_bulk"] = "\"\"",
        ["phrase"] = "Settings_title", ["update_content"] = "\"\"", ["log_memory"] = "0",
    };

    private readonly List<string> _faults = [];

    /// <summary>
    /// Takes a fresh copy at each access, so the loops don't enumerate the console's own collection
    /// while commands run.
    /// </summary>
    private static IEnumerable<ConsoleCommand> Commands => [.. DebugLogConsole.All.Where(static command =>
        !Deadly.Contains(command.Name) && !command.Name.StartsWith("test_", StringComparison.Ordinal))];

    [Fact]
    public void Every_command_works_at_home_or_says_why_not()
    {
        PutMoneyIntoLetters();
        StartAtHome();
        foreach (var command in Commands)
        {
            // A command meant for battles may refuse at home. The others must succeed with valid
            // arguments, unless the log holds a line that IsNoFault accepts.
            Try(WriteSound(command), mayRefuse: OfBattles.Contains(command.Name));
            ComeBack();
            if (command.ParameterNames.Length > 0)
            {
                // Without its arguments the command must be refused. The large and negative
                // numbers after it may be refused too, but must not cause an exception.
                Assert.False(Try(command.Name));
                Try(Write(command, "987654321"));
                ComeBack();
                Try(Write(command, "-1"));
                ComeBack();
            }
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    /// <summary>The command must also report the failure as its result, so that a script can notice it.</summary>
    [Fact]
    public void A_command_with_an_invalid_argument_fails_and_says_why()
    {
        StartAtHome();
        // A reason is only part of an error line: "set_level 0" passes if it returns false and
        // some line contains "levels from 1". The rows share one session without ComeBack, so no
        // row may set what a later one expects to be missing, such as OverrideBattleBoostFactor.
        foreach (var (command, reason) in (ReadOnlySpan<(string, string)>)
        [
            ("open Questz", "Screen Questz not found!"), ("user_import 99", "no preset 99"), ("set_language 99", "Bad language id 99"),
            ("run_certain_bot_fight 999", "no bot 999"), ("run_tutorial_fight 99", "no tutorial fight 99"),
            ("run_tutorial_fight_by_name first", "no tutorial fight first"), ("run_preconf_fight 9", "no prepared fight 9"),
            ("run_room_info_conf 9", "no prepared room 9"), ("set_fight_speed_factor 0", "above 0"), ("add_card 99 1", "no card 99"),
            ("set_cards_level 0", "levels from 1"), ("add_offer_by_id 9", "no offer 9"), ("chest 99 0", "no chest 99"),
            ("set_cards_level 99", "levels from 1"), ("set_level 0", "levels from 1"),
            ("set_level 99", "levels from 1"), ("set_exp -1", "less experience than 0"),
            ("set_rating 987654321", "go from 0 to"), ("set_current_rating -1", "go from 0 to"), ("add_tokens -5", "takes no tokens away"),
            ("main_menu_bank 999", "no part 999"), ("main_menu_bank 3", "no part 3"),
            ($"chest {User.Storage.VideoSettings.WinnerChestId!.Id} 3", "No chest has 3 buttons"), ("open_url nonsense", "no page of the web"),
            ("collect_bp_rewards 0", "none to collect"), ("collect_league_rewards 0", "no rewards"),
            ("app_paused -1", "1 is on"),
            ("luck_lootbox_init 99", "no item 99"), ("fake_socket_port 70000", "no port 70000"),
            ("phrase nothing", "no phrase nothing"), ("testify secondary_road", "no module \"secondary_road\""),
            ("tweak FightSpeedFactor 0", "above 0"), ("tweak BotId 2.7", "names a bot"), ("tweak BotId 999", "names a bot"),
            ("tweak SkipRateUsPopup 2", "on with 1"), ("tweak OverrideBattleBoostTimer -1", "no seconds below 0"),
            ("tweak OverrideBattleBoost 1", "needs OverrideBattleBoostFactor first"), ("opem Quests", "no command \"opem\""),
            ("win", "it works only with bot"), ("quit", "it works only in fight"), ("show_fight_rewards", "it works only in fight"),
            ("use_card", "it works only in fight"), ("room", "There is no room"), ("leaveroom", "There is no room"),
            ("open CommandInput", "told what to show: System.NullReferenceException"), ("log_memory 101", "0 to 100 battles"),
        ])
        {
            // Otherwise a line left by an earlier row could satisfy the check, as several rows
            // share the same reason.
            Errors.Clear();
            Assert.False(Try(command), command);
            Assert.Contains(Errors, line => line.Contains(reason, StringComparison.Ordinal));
        }
    }

    [Fact]
    public void Switches_take_any_number_but_0_as_on_and_a_port_below_1_as_none()
    {
        StartAtHome();
        // One command switches both tweaks, and 2 counts as on. The effect of port -1 is checked
        // after the reload below, where the transport must still be SocketAmf.
        Assert.True(Try("log_hp 2") && Try("fake_socket_port -1"));
        Assert.True(Tweaks.Instance is { EnableBattleHpLog: true, ShowBattleUnitIds: true });
        Assert.True(Try("log_hp 0") && Try("reload"));
        Assert.False(Tweaks.Instance.EnableBattleHpLog || Tweaks.Instance.ShowBattleUnitIds);
        Until(() => ScreenType.Home.IsOpened(), "home");
        Assert.Equal("SocketAmf", WatchValues.All["Transport"].Value);
        Assert.Equal($"{Get<Auth>().OpenUdid[..4]}…", WatchValues.All["Auth.OpenUdid"].Value);
        Assert.DoesNotContain(Log, line => line.Contains(Get<Auth>().OpenUdid, StringComparison.Ordinal));
    }

    [Fact]
    public void Every_command_works_in_a_battle_or_says_why_not()
    {
        StartAtHome();
        foreach (var command in Commands)
        {
            // Commands such as quit or win can end the battle, so it is checked before each
            // command and started again if needed. ComeBack runs only then, so tweaks set by one
            // command last into the next while a battle goes on.
            if (Project.AppContext.AppPhase.Value != AppPhase.Battle || !Get<IRoomClient>().InRoom || !ScreenType.HudNew.IsOpened())
            {
                ComeBack();
                Streams.Raise(UiEvent.StartBotFight, FightMode.Duel);
                Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && ScreenType.HudNew.IsOpened(), "the battle");
            }

            Try(WriteSound(command), mayRefuse: !OfBattles.Contains(command.Name));
        }

        Assert.True(_faults.Count == 0, string.Join('\n', _faults));
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// Identifiers that depend on the content or the player are looked up when called, so the game
    /// must have started. Other commands take their arguments from Sound, or else "1" for each
    /// parameter: "open" becomes "open Quests", while one with two parameters and no entry gets "1
    /// 1".
    /// </summary>
    private string WriteSound(ConsoleCommand command) => command.Name switch
    {
        "add_offer_by_id" => $"{command.Name} {User.Storage.Offers.Values.First(static offer => offer is { TypeIsBankDaily: false, NoGive: false }).Id}",
        "chest" => $"{command.Name} {User.Storage.VideoSettings.WinnerChestId!.Id} 0",
        "run_certain_bot_fight" => $"{command.Name} {User.Storage.FindBots()[0].Id}",
        "luck_lootbox_init" => $"{command.Name} {User.Storage.FindChest(MobileBankItems.BehaviourE.fortune).Id}",
        "add_item" or "set_item" => $"{command.Name} {User.Storage.AdventureSettings.CurrencyItem!.Id} 1",
        "add_card" or "set_card" => $"{command.Name} {User.AvailCards[0].CardId} 1",
        _ => Sound.TryGetValue(command.Name, out var arguments) ? $"{command.Name} {arguments}" : Write(command, "1"),
    };

    private static string Write(ConsoleCommand command, string argument) =>
        DebugLogConsole.Write(command.Name, command.ParameterNames.Select(_ => argument));

    /// <summary>
    /// Whether a line reports a failure that is expected. For example, a new player has no chest to open, and in a
    /// battle that has just started, no round is running.
    /// </summary>
    private static bool IsNoFault(string line) => Array.Exists(
        ["The server refuses", "No card can be used now", "No round is running", "Can't kill", "nothing new", "no wheel of fortune", "crash_engine"],
        reason => line.Contains(reason, StringComparison.Ordinal));

    /// <summary>
    /// Returns the command's own result and records faults separately, so a caller may ignore the
    /// result and still find an exception in _faults, even if the command succeeded.
    /// </summary>
    private bool Try(string text, bool mayRefuse = true)
    {
        var before = Log.Length;
        var running = DebugLogConsole.ExecuteCommand(text);
        Until(() => running.IsCompleted, text);
        // Work that a command has started may go on after it completes, so late lines are awaited
        // as well.
        StepSeconds(0.5f);
        var told = Log[before..];
        // A line break followed by "   at " is how .NET begins a line of a stack trace, which
        // tells an exception from a plain message.
        _faults.AddRange(told.Where(static line => line.Contains("\n   at ", StringComparison.Ordinal) && !IsNoFault(line)).Select(line => $"{text}: {line}"));
        // A refusal is a fault only if it was not allowed and no line gives an expected reason.
        if (!mayRefuse && !running.Result && !told.Any(IsNoFault))
        {
            _faults.Add(
                $"{text} was refused: {string.Join(" | ", told.Where(static line =>
                    line.StartsWith("#console#", StringComparison.Ordinal) || line.StartsWith("#testify#", StringComparison.Ordinal)))}");
        }

        return running.Result;
    }

    private void ComeBack()
    {
        // The two values are set after DisableAll so that it can't undo them, and even if the
        // player is already at home.
        Tweaks.Instance.DisableAll();
        (Tweaks.Instance.SkipPopupsOnStart, Tweaks.Instance.FightSpeedFactor) = (true, 1f);
        // Being at home takes the base phase, Home on top and its screen open. If one is missing,
        // quit comes first to leave a battle before the popups and the menu are dealt with.
        if (Project.AppContext is not { AppPhase.Value: AppPhase.Base, TopScreen.Value: ScreenType.Home } || !ScreenType.Home.IsOpened())
        {
            RunCommands("quit", "close_all_popups", "main_menu_home");
            Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened(), "home");
        }
    }
}
