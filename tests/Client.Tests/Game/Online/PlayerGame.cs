/*
 * Plays battles on command in a process of its own and prints what happens as marked lines, which
 * PlayerProcess collects. Play reads its orders from the environment, joins the shared clock and
 * subscribes to the game's events before it waits for the home screen. After that it repeats one
 * cycle: print a home line, read a mode from standard input, start that battle and step the game
 * until it is home again. Some subscriptions also carry out the failure that the orders ask for.
 */
using Kesh.Client.App.Unwatched;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Engine.Tree;
using Kesh.Net.Commands;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Runs the whole game of one player and reports what happens in it. This isn't a real test, but runs in a process that
/// <see cref="PlayerProcess"/> starts.
/// </summary>
public sealed class PlayerGame
{
    [Fact(Explicit = true)]
    public void Play()
    {
        // Without orders in the environment, nobody is listening to this process, so the test
        // passes without playing.
        if (PlayerOrders.Read() is not { } orders)
        {
            return;
        }

        using var sink = Log.AddSink(static (level, line) =>
        {
            if (level == LogLevel.Error)
            {
                // The receiver reads line by line, so a report with line breaks would arrive as
                // several lines, all but the first without the mark.
                Tell($"error {line.ReplaceLineEndings(" ")}");
            }
            else if (line.StartsWith("#photon#", StringComparison.Ordinal) && line.Contains("] On", StringComparison.Ordinal))
            {
                // Keeps what follows the first bracket: "#photon# [x] OnCreatedRoom" becomes "room
                // OnCreatedRoom", the line by which PlayerProcess.IsMaster recognises the master.
                Tell($"room {line[(line.IndexOf(']') + 2)..].ReplaceLineEndings(" ")}");
            }
        });
        (Tweaks.Instance.AutoPlay, Tweaks.Instance.BreakOpponentStartRound) = (true, orders.KeepsRounds);
        // Declared before the game and therefore disposed of after it, because the game takes its
        // time from this clock.
        using var clock = new SharedClock(orders.ClockFile);
        using var game = new SteppedGame(
            new GameOptions
            {
                ContentFolder = orders.ContentFolder, DataFolder = orders.Folder, Clock = clock,
                IsUnwatched = true, FindAuthUrl = () => Task.FromResult(orders.AuthUrl),
            },
            new Stage(new FrameLoop(), 750, 1334) { SystemLanguage = "English" },
            () => clock.Follow(orders.Number));
        var project = game.Project;
        using var results = Streams.Subscribe<PlayerBattleFinishData>(
            NetPlayerEvent.BattleFinish, data => Tell($"result {data.BattleWinnerType} {string.Join(',', data.RoundHistory)}"));
        using var rounds = Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data =>
        {
            // Rounds that start for other player IDs stay unreported, so the "preparation" lines
            // count this player's own rounds.
            if (data.PlayerId == project.Level.Get<UserInfo>().Id.Value)
            {
                Tell($"preparation {data.RoundIndex} with {data.ShopData.Cards.Count} cards");
            }
        });
        var wasStuck = false;
        using var fights = Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () =>
        {
            Tell("fight");
            // Only the master of an online room gets stuck, and only once, so its later rounds run
            // normally.
            if (orders.Crash == Crash.Stuck && !wasStuck && NetworkUtils.Client is { IsMasterClient: true, OfflineMode: false })
            {
                wasStuck = true;
                // Blocks inside the event handler, so this game stands still while 45 simulated
                // seconds pass for the others. The next call of Follow then returns all of that
                // time in one step.
                clock.Miss(orders.Number, TimeSpan.FromSeconds(45));
            }
        });
        using var ends = Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, static data => Tell($"end {data.RoundResult}"));
        using var intros = Streams.Subscribe(UiEvent.StartIntro, () =>
        {
            // Printed before the kill below, because the tests wait for this line from the master
            // too.
            Tell("intro");
            if (orders.Crash == Crash.AtIntro && NetworkUtils.Client.IsMasterClient)
            {
                System.Diagnostics.Process.GetCurrentProcess().Kill();
            }
        });
        using var replaced = Streams.Subscribe<Player>(UiEvent.BotReplace, static player => Tell($"bot for {player.PlayerId}"));
        using var bot = Streams.Subscribe<int>(UiEvent.StartDuelFightWithBotId, static _ => Tell("alone"));

        using var commands = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            if (orders.Crash == Crash.WithResult && command is FightFinishCommand)
            {
                // The settings contain the battle's result. Another thread writes them to the disk, and Flush waits for
                // it.
                project.Level.Get<PersistentSettings>().Flush();
                System.Diagnostics.Process.GetCurrentProcess().Kill();
            }
        });
        using var lost = Streams.Subscribe<ScreenType>(UiEvent.ScreenActivated, static screen =>
        {
            if (screen == ScreenType.PopupNetworkError)
            {
                Tell("lost");
                // Nobody sits in front of this game, so the handler presses the button itself.
                Window.GetWindow(screen)!.GetButton(ButtonRole.Ok)!.Button.Click();
            }
        });
        var isBroken = false;
        using var broken = Streams.Subscribe<BattleErrorType>(UiEvent.EnqueueBattleError, error =>
        {
            isBroken = true;
            Tell($"broken {error}");
        });
        game.Until(static () => ScreenType.Home.IsOpened(), "home");
        if (orders.RoomPort > 0)
        {
            // The session is there only after the login, so the port is changed once the game is
            // at home, but before the first battle.
            project.Level.Get<SessionManager>().Session!.Esrv!.Rooms!.Port = orders.RoomPort;
        }

        var user = project.Level.Get<UserInfo>();
        TellHome();
        while (ReadMode() is { } mode)
        {
            // An error left over from the previous battle would end the next wait at once.
            isBroken = false;
            if (mode == FightMode.Duel)
            {
                // This event starts the search for an opponent at once. The button would first open the window for the
                // search.
                Streams.Raise(UiEvent.StartEsrvMatchingClick);
            }
            else
            {
                Streams.Raise(UiEvent.FightButtonClick, mode);
            }

            // The game may still count as being at home right after the request, so it must first
            // reach the battle. An error ends this wait too, since the battle may then never
            // begin.
            game.Until(() => isBroken || project.AppContext.AppPhase.Value == Client.Foundation.AppPhase.Battle, "the battle");
            game.Until(() => game.IsHome, "the way home");
            // Tests compare this home line with the previous one, so it must not be printed while
            // an answer could still change the numbers.
            game.Until(() => !game.IsAnswerDue, "the last answer");
            TellHome();
        }

        void TellHome() =>
            Tell($"{new PlayerAtHome(user.Id.Value, user.Rating.Value, user.Gold.Value, user.FightsCount.Value, user.WinCount.Value)}");

        FightMode? ReadMode()
        {
            // ReadLine can block for long. If the game kept its place, the shared time would wait
            // for it. The next Follow joins again at the current time, so the pause doesn't count
            // as time that has passed.
            clock.Leave(orders.Number);
            // At the end of the input, ReadLine returns null, parsing fails and the loop in Play
            // ends.
            return Enum.TryParse<FightMode>(Console.ReadLine(), out var mode) ? mode : null;
        }
    }

    private static void Tell(string what) => Console.Out.WriteLine(PlayerProcess.Mark + what);
}
