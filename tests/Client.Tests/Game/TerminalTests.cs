/*
 * Opens the console with keys, picks categories, sections and commands by their titles, and checks
 * what the rows show and what the commands do to the game. `Type` sends raw key events to the
 * stage, and `Choose` finds a row through `Find` and clicks one of its buttons. Both step the game
 * afterwards, so that a test can look at the result at once. The server always runs in developer
 * mode, while `_isDev` decides about the game and has to be set before it starts.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Lists;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the developers' console, which opens above the running game.</summary>
public sealed class TerminalTests : GameFixture
{
    /// <summary>
    /// `ChangeGame` reads this for the options of the game, so a later change doesn't reach a game
    /// that is already running.
    /// </summary>
    private bool _isDev = true;

    [Fact]
    public void A_key_opens_the_terminal_and_a_command_gets_the_typed_arguments()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);
        // The button tells what happens to a row: Select picks a category, Toggle folds or unfolds
        // a section, and Ok takes a command.
        Choose(terminal, "Dev", ButtonRole.Select);
        Choose(terminal, "set_money", ButtonRole.Ok);
        var input = WaitFor(ScreenType.CommandInput);
        Assert.False(ScreenType.Console.IsOpened());
        // Inactive rows are left out, so that the list holds just the parameters of this command,
        // in their order on the screen.
        var rows = input.GetContainer(ContainerRole.Items)!.Instances
            .Where(static row => row.ActiveSelf).Select(static row => row.Get<ReferenceView>()!).ToList();
        Assert.Equal(["moneyId", "amount"], rows.Select(static row => row.GetText(TextRole.Name)!.Value));

        // The first text field has the focus. The key must type a character there, and not open the console again.
        Type(Key.Q, '2');
        Assert.False(ScreenType.Console.IsOpened());
        rows[1].GetTextInput(TextInputRole.Username)!.SetText("777");
        Press(ScreenType.CommandInput, ButtonRole.Ok);
        // The 2 typed by key went into "moneyId" and 777 into "amount". The gold changes only if
        // both arrive at the command in the right order.
        Until(() => User.Gold.Value == 777, "the gold");
        Assert.Empty(Errors);
    }

    [Fact]
    public void An_invalid_argument_stays_in_its_field_and_a_notice_appears_above_all_windows()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);
        Choose(terminal, "Dev", ButtonRole.Select);
        Choose(terminal, "add_card", ButtonRole.Ok);
        var fields = Views(WaitFor(ScreenType.CommandInput)).SelectMany(static view => view.TextsInputs).ToList();
        fields[0].SetText("1");
        // The second field is the count, and "x" is no number, so the command can't run with it.
        fields[1].SetText("x");
        Press(ScreenType.CommandInput, ButtonRole.Ok);
        Assert.Equal("x", fields[1].Text);
        Assert.True(ScreenType.CommandInput.IsOpened());
        // The label is looked up while the input window is open and kept, to see whether it
        // outlives that window.
        var labels = FindLabels(Stage.Root);
        var notice = labels.Single(static label => label.Text.StartsWith("It goes like this: add_card", StringComparison.Ordinal));
        ScreenType.CommandInput.Close();
        Step();
        Assert.True(notice.Node.IsActive);
        // The canvas with the higher order is drawn on top, so the notice must have a higher one
        // than the home screen.
        Assert.True(notice.Node.GetInParents<Canvas>()!.Order > Window.GetWindow(ScreenType.Home)!.Node.GetInParents<Canvas>()!.Order);

        // The log contains many other lines. They are hidden when the switch "All" is off, so that the notice is easy
        // to find.
        ScreenType.ConsoleLog.Open();
        var log = WaitFor(ScreenType.ConsoleLog);
        log.GetToggle(ToggleRole.All)!.IsOn = false;
        // The rows are read after the switch was turned off, so they are the filtered ones. The
        // notice has to be the last of them.
        var lines = log.GetScroller(ScrollerRole.Items)!.Data.Cast<ScrollerRow<LogLine>>().Select(static row => row.Data.Text).ToList();
        Assert.Equal("#console# It goes like this: add_card <cardId> <count> : Добавить карт", lines[^1]);
        Assert.DoesNotContain(lines, static line => line.StartsWith("#ui#", StringComparison.Ordinal));
    }

    [Fact]
    public void A_command_shows_its_parameters_however_often_its_section_is_folded()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);
        // The second round unfolds the section again after it was folded, when its rows have
        // already been used once.
        for (var i = 0; i < 2; i++)
        {
            Choose(terminal, "Tools", ButtonRole.Toggle);
            // "fake_socket_port" needs a port and shows it, while "save_logs" in the same section
            // needs nothing. Checking both catches a parameter shown at the wrong row.
            Assert.Equal((true, "port"), NeedsOf("fake_socket_port"));
            Assert.False(NeedsOf("save_logs").IsShown);
            Choose(terminal, "Tools", ButtonRole.Toggle);
        }

        // The console uses the same rows again for the commands of another section. The command "win" has no
        // parameters, so its row must not show any.
        Choose(terminal, "Fight", ButtonRole.Select);
        Choose(terminal, "FightResult", ButtonRole.Toggle);
        Assert.False(NeedsOf("win").IsShown);

        (bool IsShown, string Text) NeedsOf(string command)
        {
            // The row is looked up anew at each call, because another command may have taken it
            // over since. A hidden text can still hold an old value, so its visibility is returned
            // too.
            var needs = Find(terminal, command)!.GetText(TextRole.Value)!;
            return (needs.Text.Node.IsActive, needs.Value);
        }
    }

    [Fact]
    public void A_command_can_be_found_by_a_part_of_its_name()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);

        // If a popup has greeted the player at home, the game ignores keys for a moment.
        Until(() => !Stage.Pointers.IsLocked, "the keyboard");
        // The field needs the focus first, or the letters would act as keys of the console.
        terminal.GetTextInput(TextInputRole.Name)!.InputField.Activate();
        // Typed in capitals, "CLE" must still find "clear_prefs", so the search ignores case. The
        // heading "Profile" disappears as well, since it doesn't contain these letters.
        Type(Key.C, 'C');
        Type(Key.L, 'L');
        Type(Key.E, 'E');
        Assert.NotNull(Find(terminal, "clear_prefs"));
        Assert.Null(Find(terminal, "items"));
        Assert.Null(Find(terminal, "Profile"));
        Assert.Equal(["user_wipe", "clear_prefs"], DebugLogConsole.All.Select(static command => command.Name)
            .Where(static name => ConsoleCommands.GetBlock(name) == new ConsoleBlock(ConsoleCategory.Common, ConsoleSection.Tools)).TakeLast(2));
    }

    [Fact]
    public void The_terminal_remembers_which_sections_are_open_and_shows_current_values()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);
        // The section "Profile" starts folded, so its command "items" has no row yet. Otherwise
        // the later checks would prove nothing.
        Assert.Null(Find(terminal, "items"));
        Choose(terminal, "Profile", ButtonRole.Toggle);
        Assert.NotNull(Find(terminal, "items"));
        Choose(terminal, "Values", ButtonRole.Select);
        Assert.Contains("deviceModel", Texts(terminal));
        // Changes a watched value while the list is open, which must then show it without being
        // opened again.
        Runtime.Log.Watch("TopScreen", "nothing");
        Step(2);
        Assert.Contains(Texts(terminal), static text => text == "nothing");
        Type(Key.Q);
        WaitFor(ScreenType.Home);

        EndGame();
        StartAtHome();
        Type(Key.Q);
        // Nothing was unfolded since the restart, so the row is there only if the open section was
        // remembered.
        Assert.NotNull(Find(WaitFor(ScreenType.Console), "items"));

        // In most windows, the Enter key presses the main button. In the console, it must not close anything.
        Type(Key.Enter);
        Assert.True(ScreenType.Console.IsOpened());
        Type(Key.T);
        var list = WaitFor(ScreenType.ConsoleLog).GetScroller(ScrollerRole.Items)!;
        // The line is written after the log has opened, so it can appear only if the open list
        // takes in new lines.
        Runtime.Log.Warning("A line that comes late");
        StepSeconds(1.5f);
        Assert.Contains(list.Data, static row => row is ScrollerRow<LogLine> { Data.Text: "A line that comes late" });
        Type(Key.Escape);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Fact]
    public void In_a_battle_the_terminal_offers_commands_for_battles()
    {
        StartAtHome();
        Type(Key.Q);
        WaitFor(ScreenType.Console);
        // While the console is open, this key starts a battle at once, and L further down ends it
        // and leads home.
        Type(Key.D1);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        WaitFor(ScreenType.HudNew);
        Type(Key.Q);
        Assert.Contains("Battle", Texts(WaitFor(ScreenType.Console)));
        Type(Key.L);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_a_developers_game_runs_commands_from_the_server(bool isDev)
    {
        _isDev = isDev;
        StartAtHome();
        // Raises the event for a request that carries a command, with the command and its
        // arguments in one text.
        Streams.Raise(SyncEvent.ArbitraryRequest, new Amf { ["req"] = "clientCommand", ["params"] = new Amf { ["command"] = "tweak SkipRateUsPopup 1" } });
        Step(2);
        Assert.Equal(isDev, Tweaks.Instance.SkipRateUsPopup);
        // The tweaks are one shared instance. If the value stayed on, the case with `false` could
        // find it set by the case before.
        Tweaks.Instance.SkipRateUsPopup = false;
        Type(Key.Q);
        // The key that opens the console must be without effect too if the game isn't a
        // developer's.
        Assert.Equal(isDev, ScreenType.Console.IsOpened());
    }

    /// <summary>
    /// The server is in developer mode even when the game isn't, so only the game's own option
    /// makes the difference between the two cases.
    /// </summary>
    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsDev = _isDev };

    private static List<ReferenceView> Views(Window window)
    {
        var views = new List<ReferenceView>();
        window.Node.GetAllInChildren(views);
        return views;
    }

    private static IEnumerable<string> Texts(Window window) => Views(window).SelectMany(static view => view.Texts).Select(static text => text.Value);

    /// <summary>
    /// Compares the whole title, with upper and lower case, and ignores other texts in the row. The
    /// tests take null as the sign that a row isn't there.
    /// </summary>
    private static ReferenceView? Find(Window window, string title) =>
        Views(window).Find(view => view.Texts.Exists(text => text.Is(TextRole.Title) && text.Value == title));

    /// <summary>
    /// Sends the key and the character as separate events, as `letter` may differ from the key:
    /// `Type(Key.Q, '2')` presses Q but enters a 2. Without a letter, no text is sent. The game
    /// gets one step while the key is down and three after its release.
    /// </summary>
    private void Type(Key key, char letter = '\0')
    {
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)key));
        if (letter != '\0')
        {
            Stage.Send(new InputEvent(InputKind.Text, Key: letter));
        }

        Step();
        Stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)key));
        Step(3);
    }

    /// <summary>
    /// Waits before it looks for the row, so that the row found is the one on the screen at the
    /// click. A missing title ends the test with its name instead of a null reference.
    /// </summary>
    private void Choose(Window window, string title, ButtonRole role)
    {
        StepSeconds(0.5f);
        var view = Find(window, title) ?? throw new ArgumentException($"There is no {title}");
        view.GetButton(role)!.Button.Click();
        Step(2);
    }
}
