/*
 * Runs console commands in a small process with a real user, storage and frame loop, and checks
 * which requests they cause. The constructor fills the user with known values, binds the services
 * and registers the commands. A subscription then takes each command that is sent: Answer writes
 * it to the list of sent texts and calls back with success or an error. Tests prepare the reply or
 * the refusal first, execute a line of text and then compare the list or the log.
 */
using Kesh.Client.DevTools;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Net.Commands;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.DevTools;

/// <summary>
/// Tests what the game requests from the server when a developer types commands into the game's own console. The test
/// itself plays the server.
/// </summary>
public sealed class CommandTests : IDisposable
{
    private readonly CapturedLog _log = new();
    private readonly FrameLoop _loop = new();
    private readonly Kesh.Client.Foundation.AppContext _app = new();
    private readonly UserInfo _user = new(new ServerTime(TimeProvider.System), new PersistentSettings());
    private readonly Storage _storage = new();
    private readonly List<string> _sent = [];
    /// <summary>
    /// Every accepted command gets this same object. A test that needs certain contents must put
    /// them in before it executes its command.
    /// </summary>
    private readonly Amf _reply = Amf.NewArray();
    private readonly Level _process;
    private readonly IDisposable _server;
    /// <summary>
    /// While this is null, the server accepts everything. Otherwise it is the error that each
    /// command gets.
    /// </summary>
    private string? _refusal;

    public CommandTests()
    {
        _storage.UseFolder(Path.Combine(System.AppContext.BaseDirectory, "content"));
        _storage.PrepareSpecialContent();
        _user.SetStorage(_storage);
        (_user.Gold.Value, _user.Gems.Value, _user.BattlePassScores.Value) = (100, 10, 5);
        // The 3 copies are the base for the test that adds cards.
        _user.AvailCards.Add(new CardInfo(_storage.Cards.Values.First()) { Count = 3 });
        _process = new Level(null, _loop, bindings =>
        {
            bindings.Instance(_loop.Main);
            bindings.Instance(_app);
            bindings.Instance(_user);
            bindings.Instance(_storage);
            bindings.Instance(Tweaks.Instance);
            bindings.Instance<IRoomClient>(new OfflineRoomClient(_loop.Clock));
        });
        // The commands get the process as their source of services, so the bindings above have to
        // exist first.
        ConsoleCommands.Register(_process);
        _server = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, Answer);
    }

    /// <summary>
    /// The same card that the constructor has given to the user.
    /// </summary>
    private int Card => _storage.Cards.Values.First().Id;

    /// <summary>
    /// Goes in reverse order of creation. The subscription is made on a static class, so it would
    /// go on answering the commands of other tests if it weren't ended here. The process goes
    /// before the loop that it uses.
    /// </summary>
    public void Dispose()
    {
        _server.Dispose();
        _process.Dispose();
        _loop.Dispose();
        _log.Dispose();
    }

    /// <summary>
    /// The expected values follow from the 100 gold, 10 gems and 5 scores of the constructor.
    /// Adding 50 gold requests all three amounts with 100 + 50 = 150 under key 2, while add_money
    /// names just the one it changes. Adding 0 succeeds without a request.
    /// </summary>
    [Theory]
    [InlineData("add_soft 50", "money {1:10,2:150,3:0}")]
    [InlineData("add_soft 0", "")]
    [InlineData("add_tokens 5", "skills {BATLLE_PASS_SCORES:10}")]
    [InlineData("set_money 3 40", "skills {BATLLE_PASS_SCORES:40}")]
    [InlineData("add_money 2 1", "money {2:101}")]
    [InlineData("set_money 2 1", "money {2:1}")]
    [InlineData("set_rating 900", "skills {LEAGUE_RATING:900,LEAGUE_RATING_MAX:900}")]
    [InlineData("set_current_rating 900", "skills {LEAGUE_RATING:900}")]
    [InlineData("set_level 3", "castleLevel 3")]
    public async Task A_command_requests_the_new_state_from_the_server(string text, string sent)
    {
        Assert.True(await DebugLogConsole.ExecuteCommand(text));
        Assert.Equal(sent.Length > 0 ? [sent] : [], _sent);
    }

    [Fact]
    public async Task A_value_that_no_player_can_have_isnt_requested()
    {
        // The command must fail by itself, before anything reaches the server.
        Assert.False(await DebugLogConsole.ExecuteCommand("set_exp -1"));
        Assert.Empty(_sent);
    }

    [Fact]
    public async Task Cards_are_added_to_those_that_the_player_has()
    {
        Assert.True(await DebugLogConsole.ExecuteCommand($"add_card {Card} 4"));
        // The request holds the new total, 3 + 4 = 7, and not the difference. Doubled braces stand
        // for single ones in an interpolated string.
        Assert.Equal([$"cards {{{Card}:{{count:7}}}}"], _sent);
        _sent.Clear();
        Assert.True(await DebugLogConsole.ExecuteCommand("all_cards"));
        // One request is sent for each card that can be shown in a deck.
        Assert.Equal(_storage.Cards.Values.Count(static card => card.ShowInDeck), _sent.Count);
    }

    [Fact]
    public async Task The_contents_of_a_chest_are_logged_with_kind_and_amount()
    {
        _reply["data"] = new Amf
        {
            ["bonusLog"] = new Amf
            {
                ["1"] = new Amf { ["choice"] = "money", ["money"] = 25, ["moneyType"] = 2 },
                ["2"] = new Amf { ["choice"] = "card", ["cardId"] = Card, ["count"] = 3 }
            },
        };
        Assert.True(await DebugLogConsole.ExecuteCommand("chest_take 1"));
        Assert.Contains(_log.Lines, static line => line.Contains("(Money): 25 of"));
        Assert.Contains(_log.Lines, line => line.Contains($"(Card): 3 of {_storage.Cards[Card]}"));
    }

    [Fact]
    public async Task A_command_that_the_server_refuses_has_failed()
    {
        _refusal = "NO_DEVELOPER";
        Assert.False(await DebugLogConsole.ExecuteCommand("add_soft 50"));
        Assert.Contains(_log.Lines, static line => line.Contains("NO_DEVELOPER"));
    }

    [Fact]
    public async Task Any_switch_can_be_set()
    {
        // The lower-case name shows that the case of letters doesn't matter.
        Assert.True(await DebugLogConsole.ExecuteCommand("tweak skippopupsonstart 1"));
        Assert.True(await DebugLogConsole.ExecuteCommand("tweak SkipDamage 1"));
        Assert.True(await DebugLogConsole.ExecuteCommand("tweak FightSpeedFactor 2.5"));
        // There is one shared object for all switches, so the test sets them back at the end.
        // Otherwise later tests would run with them.
        var tweaks = Tweaks.Instance;
        Assert.Equal((true, true, 2.5f), (tweaks.SkipPopupsOnStart, tweaks.SkipDamage.Value, tweaks.FightSpeedFactor));
        // A member that isn't a switch must be refused, even though it exists.
        Assert.False(await DebugLogConsole.ExecuteCommand("tweak Instance 1"));
        (tweaks.SkipPopupsOnStart, tweaks.SkipDamage.Value, tweaks.FightSpeedFactor) = (false, false, 1f);
    }

    [Fact]
    public async Task Commands_from_the_command_line_wait_for_the_home_screen()
    {
        using var screens = Streams.Subscribe<(Action<ScreenInfo?>, ScreenType)>(
            UiEvent.GetScreenInfo, query => query.Item1(_app.AppPhase.Value == AppPhase.Base ? Opened(query.Item2) : null));
        // Not awaited yet, since the commands can go on only when the loop is stepped below.
        var running = CommandLine.Run(["add_soft 1", "add_hard 1"]);
        Step(10);
        Assert.Empty(_sent);
        _app.AppPhase.Value = AppPhase.Base;
        // The right phase alone isn't enough: while the loading screen is on top, nothing may be
        // sent.
        _app.TopScreen.Value = ScreenType.MainLoadingSplashScreen;
        Step(10);
        Assert.Empty(_sent);
        _app.TopScreen.Value = ScreenType.Home;
        Step(2);
        // Two frames after the home screen appears, only the first command is out. The second
        // follows later, within the next 60 frames.
        Assert.Single(_sent);
        Step(60);
        Assert.Equal(2, _sent.Count);
        // Passes on any exception from the run, which would otherwise go unnoticed.
        await running;
    }

    private static ScreenInfo Opened(ScreenType type)
    {
        var info = new ScreenInfo(type, [], null, null);
        info.SetOpened(true);
        return info;
    }

    private void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
        {
            _loop.Step(1 / 60.0);
        }
    }

    private void Answer(CommandBase command)
    {
        // Only the first entry of the command is recorded, as its key followed by its shortened
        // value.
        var (part, value) = command.ToAmf().Content.First();
        _sent.Add($"{part} {Short(value)}");
        if (_refusal != null)
        {
            command.OnError(_refusal);
        }
        else
        {
            // The answer comes while the command is still being sent, so no frame has to pass. A
            // command without a success callback is allowed.
            command.OnSuccess?.Invoke(_reply);
        }
    }

    /// <summary>
    /// Writes nested values recursively. A value without named entries becomes its plain text, and
    /// others become a list in braces, such as {1:10,2:150,3:0}.
    /// </summary>
    private static string Short(Amf value) => value.AssocSize() == 0
        ? value.StringValue()
        : "{" + string.Join(',', value.Content.Select(static entry => $"{entry.Key}:{Short(entry.Value)}")) + "}";
}
