/*
 * Runs a complete client that is steered from outside with short commands and answers with lines
 * of text. Do starts an action, Step moves the game's time and frames forward, and Told collects
 * the outcomes, which mostly arrive in callbacks during later steps. Three flags carry a broken
 * connection from one call to the next: a command arms the break, Step or Do carries it out, and
 * Return ends it.
 */
using Kesh.Client.App.Scenes;
using Kesh.Client.App.Unwatched;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Payments;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Scenes;
using Kesh.Engine.Tree;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// A whole game on one of the devices of a player. It does what it is told, and reports each purchase, deck, duel and
/// code.
/// </summary>
public sealed class DeviceGame : ISeparateGame
{
    /// <summary>
    /// The lines only accumulate. The first word tells the kind, such as "error", "result", "done"
    /// or "has".
    /// </summary>
    private readonly List<string> _told = [];
    private readonly List<IDisposable> _subscriptions = [];
    private readonly SteppedGame _game;
    private readonly Func<long, int> _countTold;
    /// <summary>
    /// The game reads its time from here, so it passes only when Step is called with a later value.
    /// </summary>
    private double _seconds;
    /// <summary>
    /// Set by "lose" and kept until an answer is due on a live connection, when Step breaks it.
    /// </summary>
    private bool _losesReply;
    /// <summary>
    /// Remembers that Step has broken the connection, so that Return reconnects.
    /// </summary>
    private bool _isCut;
    /// <summary>
    /// While this is set, the game finds no address to sign in to, so each attempt to reconnect
    /// fails.
    /// </summary>
    private bool _isOffline;

    /// <summary>
    /// Listens to the log before the game is created, so that errors during its start are reported
    /// too.
    /// </summary>
    public DeviceGame(SeparateGameSetup setup)
    {
        _countTold = setup.CountTold;
        _subscriptions.Add(Log.AddSink((level, line) =>
        {
            if (level == LogLevel.Error)
            {
                // Line breaks are replaced, so that an error with several lines stays one entry.
                _told.Add($"error {line.ReplaceLineEndings(" ")}");
            }
        }));
        (Tweaks.Instance.SkipPopupsOnStart, Tweaks.Instance.AutoPlay) = (true, true);
        _game = new SteppedGame(
            new GameOptions
            {
                ContentFolder = setup.ContentFolder, DataFolder = setup.Folder, Clock = setup.Clock, IsUnwatched = true,
                FindAuthUrl = () => _isOffline ? Task.FromException<string>(new IOException("There is no line")) : Task.FromResult(setup.GetAuthUrl()),
            },
            new Stage(new FrameLoop(), 750, 1334) { SystemLanguage = "English" },
            () => _seconds)
        {
            CountTold = () => setup.CountTold(Uid),
        };
        _subscriptions.Add(Streams.Subscribe<Amf>(SyncEvent.ParallelSessionDetected, _ => _told.Add("replaced")));
        _subscriptions.Add(Streams.Subscribe(UiEvent.NetworkError, () => _told.Add("connection lost")));
        // The result is noted when the game sends it, which doesn't say that the server has
        // accepted it.
        _subscriptions.Add(Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            if (command is FightFinishCommand)
            {
                _told.Add($"result {command.ToAmf().GetInt("battleResult")}");
            }
        }));
    }

    public IReadOnlyList<string> Told => _told;

    /// <summary>Whether the player can do something here: the game is at home and connected.</summary>
    public bool IsHome => _game.IsHome && Server.IsConnected && !_game.IsAnswerDue && !ScreenType.PopupAlert.IsOpened() && !ScreenType.Waiting.IsOpened();

    public bool IsMaster => false;

    public bool IsAmongOthers => false;

    /// <summary>
    /// Gives 0 as long as there is no session. The game can ask for it through CountTold while it
    /// is still being constructed, when the field is null.
    /// </summary>
    private long Uid => _game?.Get<SessionManager>().Session?.Uid ?? 0;

    private EsrvManager Server => _game.Get<EsrvManager>();

    private UserInfo User => _game.Get<UserInfo>();

    public void Step(double seconds)
    {
        _seconds = seconds;
        // Repeats until the game reports that the step is complete. The check for a lost reply
        // comes before each attempt, because an answer can become due in between.
        do
        {
            // Blocks until the server has told this player more than the game has heard, for
            // example 8 messages against 7. Only then is it certain that the request was carried
            // out and just the reply gets lost.
            if (_losesReply && Server is { IsConnected: true, IsAnswerDue: true })
            {
                // The server has answered, but the connection breaks before the game hears it.
                Assert.True(SpinWait.SpinUntil(() => _countTold(Uid) > Server.Heard, TimeSpan.FromMinutes(2)));
                Server.Disconnect();
                (_losesReply, _isCut) = (false, true);
            }
        }
        while (!_game.Step());

        var scenes = _game.Get<SceneManager>();
        // The patterns cover the time in which the battle's scene or level isn't loaded yet. The
        // event is raised again in each step for as long as the round is being prepared.
        if (scenes.Active == SceneNames.CoreGameplay && scenes.Root?.Get<SceneLevel>() is { Level: { } battle }
            && battle.Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation)
        {
            Streams.Raise(DebugEvent.WindRound);
        }
    }

    /// <summary>
    /// The first word chooses the action and the next one is its argument, as in "buy 12" or "deck
    /// 3,5,8". An unknown word throws.
    /// </summary>
    public void Do(string what)
    {
        var words = what.Split(' ');
        switch (words[0])
        {
            case "return":
                Return();
                break;
            case "lose":
                // Nothing breaks yet. The next request whose answer is due loses its reply.
                _losesReply = true;
                break;
            case "unplug":
                // The game can't reconnect, and reports this to the player.
                _isOffline = true;
                Server.Disconnect();
                Streams.Raise(SyncEvent.Reconnect);
                break;
            case "earn":
                // The ids 1 and 4 are the same two currencies that "tell" reports.
                new SetCurrencyCommand((1, 1_000_000), (4, 1_000_000)) { OnSuccess = _ => _told.Add("done earn") }.Send();
                break;
            case "buy":
                var item = User.Storage.MobileBankItems[int.Parse(words[1], null)];
                Streams.Raise(UiEvent.BuyConsumable, new PaymentData(item, 0, (isBought, _, _) => _told.Add($"{(isBought ? "done" : "refused")} {what}")));
                break;
            case "deck":
                new SetUserDeckCommand(0, [.. words[1].Split(',').Select(int.Parse)]) { OnSuccess = _ => _told.Add($"done {what}") }.Send();
                break;
            case "duel":
                Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
                break;
            case "code":
                // The sign-in waits for several windows, so it goes on during later steps, and the
                // code is reported at its end.
                TakeCode().Forget("Taking a code");
                break;
            case "enter":
                // Unlike the other sign-in, this one adds no line when it is done.
                Enter(words[1]).Forget("Entering a code");
                break;
            case "tell":
                // Whoever reads this line depends on its order: player, currency 1, currency 4,
                // prizes, fights, wins, 1 or 0 for the connection, and the cards of the first
                // deck. An example is "has 17 500 20 3 4 2 1 3,5,8".
                _told.Add($"has {Uid} {User.Money[1].Value} {User.Money[4].Value} {User.GetItemCount(SeveralGames.FindPrize(User.Storage))} "
                    + $"{User.FightsCount.Value} {User.WinCount.Value} {(Server.IsConnected ? 1 : 0)} "
                    + $"{string.Join(',', User.Decks[0].Cards.Select(static card => card.CardId))}");
                break;
            default:
                throw new ArgumentException($"Nobody knows how to {what}");
        }
    }

    public void Dispose()
    {
        // The subscriptions go first, so that errors and events from the shutdown aren't recorded.
        _subscriptions.ForEach(static subscription => subscription.Dispose());
        _game.Dispose();
    }

    /// <summary>
    /// The window must be open, so callers check or await that first.
    /// </summary>
    private static void Click(ScreenType screen, ButtonRole role) => Window.GetWindow(screen)!.GetButton(role)!.Button.Click();

    private static Task Opened(ScreenType screen) => Waits.WaitForCondition(() => screen.IsOpened());

    /// <summary>
    /// Called in each frame while the player wants to play here: agrees to the message that they have played elsewhere,
    /// and connects again if the connection was lost.
    /// </summary>
    private void Return()
    {
        _isOffline = false;
        if (ScreenType.PopupAlert.IsOpened())
        {
            Click(ScreenType.PopupAlert, ButtonRole.Ok);
        }
        else if (ScreenType.PopupNetworkError.IsOpened())
        {
            Click(ScreenType.PopupNetworkError, ButtonRole.Ok);
        }
        else if (_isCut)
        {
            // Cleared before reconnecting, because Return is called in each frame and must start
            // only one attempt.
            _isCut = false;
            Server.Reconnect(_game.Get<SessionManager>().Session!);
        }
    }

    private async Task OpenSignIn()
    {
        ScreenType.Settings.Open(unique: true);
        await Opened(ScreenType.Settings);
        // A device that is already signed in has to sign out first. Only then does the same button
        // lead to the sign-in window.
        if (SocialNets.Brennic.IsLoggedIn())
        {
            ClickAccount();
            await Opened(ScreenType.PopupTwoOptions);
            Click(ScreenType.PopupTwoOptions, ButtonRole.Left);
            await Waits.WaitForCondition(static () => !SocialNets.Brennic.IsLoggedIn());
        }

        ClickAccount();
        await Opened(ScreenType.PhoneSignIn);

        static void ClickAccount() =>
            Window.GetWindow(ScreenType.Settings)!.GetInnerRef(InnerRefRole.Brennic)!.GetButton(ButtonRole.Social)!.Button.Click();
    }

    private async Task TakeCode()
    {
        await OpenSignIn();
        Click(ScreenType.PhoneSignIn, ButtonRole.New);
        var window = Window.GetWindow(ScreenType.PhoneSignIn)!;
        // The code is read only after the window has switched to its state for new codes.
        await Waits.WaitForCondition(() => window.LastState == StateRole.New);
        var code = window.GetText(TextRole.Value)!.Value;
        // The code is reported only when the account is linked, so a reader of "done code" can use
        // it on another device.
        await Waits.WaitForCondition(() => _game.Get<SocialController>().IsLinked(SocialNets.Brennic));
        Click(ScreenType.PhoneSignIn, ButtonRole.Ok);
        ScreenType.Settings.Close();
        _told.Add($"done code {code}");
    }

    /// <summary>Signs in with a code, and chooses the player to whom it belongs.</summary>
    private async Task Enter(string code)
    {
        await OpenSignIn();
        Click(ScreenType.PhoneSignIn, ButtonRole.Enter);
        Window.GetWindow(ScreenType.PhoneSignIn)!.GetTextInput(TextInputRole.Code)!.InputField.Text = code;
        Click(ScreenType.PhoneSignIn, ButtonRole.Accept);
        await Opened(ScreenType.AccountSelect);
        Click(ScreenType.AccountSelect, ButtonRole.Left);
        await Opened(ScreenType.PopupTwoOptions);
        Click(ScreenType.PopupTwoOptions, ButtonRole.Right);
    }
}
