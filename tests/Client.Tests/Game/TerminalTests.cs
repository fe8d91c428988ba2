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
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>The developers' terminal over the running game.</summary>
public sealed class TerminalTests : GameFixture
{
    private bool _isDev = true;

    [Fact]
    public void A_key_opens_it_and_a_command_gets_what_is_typed()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);
        Choose(terminal, "Dev", ButtonRole.Select);
        Choose(terminal, "set_money", ButtonRole.Ok);
        var input = WaitFor(ScreenType.CommandInput);
        Assert.False(ScreenType.Console.IsOpened());
        var rows = input.GetContainer(ContainerRole.Items)!.Instances.Where(static row => row.ActiveSelf).Select(static row => row.Get<ReferenceView>()!).ToList();
        Assert.Equal(["moneyId", "amount"], rows.Select(static row => row.GetText(TextRole.Name)!.Value));

        // The first field has the focus, and a key that is typed is no order.
        Type(Key.Q, '2');
        Assert.False(ScreenType.Console.IsOpened());
        rows[1].GetTextInput(TextInputRole.Username)!.SetText("777");
        Press(ScreenType.CommandInput, ButtonRole.Ok);
        Until(() => User.Gold.Value == 777, "the gold");
        Assert.Empty(Errors);
    }

    [Fact]
    public void Sections_stay_as_they_were_left_and_values_are_live()
    {
        StartAtHome();
        Type(Key.Q);
        var terminal = WaitFor(ScreenType.Console);
        Assert.Null(Find(terminal, "items"));
        Choose(terminal, "Profile", ButtonRole.Toggle);
        Assert.NotNull(Find(terminal, "items"));
        Choose(terminal, "Values", ButtonRole.Select);
        Assert.Contains("deviceModel", Texts(terminal));
        WatchValues.Watch("TopScreen", "nothing");
        Step(2);
        Assert.Contains(Texts(terminal), static text => text == "nothing");
        Type(Key.Q);
        WaitFor(ScreenType.Home);

        EndGame();
        StartAtHome();
        Type(Key.Q);
        Assert.NotNull(Find(WaitFor(ScreenType.Console), "items"));

        // Enter presses the main button of other screens.
        Type(Key.Enter);
        Assert.True(ScreenType.Console.IsOpened());
        Type(Key.T);
        var list = WaitFor(ScreenType.ConsoleLog).GetScroller(ScrollerRole.Items)!;
        Runtime.Log.Warning("A line that comes late");
        StepSeconds(1.5f);
        Assert.Contains(list.Data, static row => row is ScrollerRow<LogLine> { Data.Text: "A line that comes late" });
        Type(Key.Escape);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    [Fact]
    public void It_opens_in_a_battle_with_what_belongs_there()
    {
        StartAtHome();
        Type(Key.Q);
        WaitFor(ScreenType.Console);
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
    public void Only_developers_let_a_server_run_commands(bool isDev)
    {
        _isDev = isDev;
        StartAtHome();
        Streams.Raise(SyncEvent.ArbitraryRequest, new Amf { ["req"] = "clientCommand", ["params"] = new Amf { ["command"] = "tweak SkipRateUsPopup 1" } });
        Step(2);
        Assert.Equal(isDev, Tweaks.Instance.SkipRateUsPopup);
        Tweaks.Instance.SkipRateUsPopup = false;
        Type(Key.Q);
        Assert.Equal(isDev, ScreenType.Console.IsOpened());
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsDev = _isDev };

    private static List<ReferenceView> Views(Window window)
    {
        var views = new List<ReferenceView>();
        window.Node.GetAllInChildren(views);
        return views;
    }

    private static IEnumerable<string> Texts(Window window) => Views(window).SelectMany(static view => view.Texts).Select(static text => text.Value);

    private static ReferenceView? Find(Window window, string title) =>
        Views(window).Find(view => view.Texts.Exists(text => text.Is(TextRole.Title) && text.Value == title));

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

    private void Choose(Window window, string title, ButtonRole role)
    {
        StepSeconds(0.5f);
        var view = Find(window, title) ?? throw new ArgumentException($"There is no {title}");
        view.GetButton(role)!.Button.Click();
        Step(2);
    }
}
