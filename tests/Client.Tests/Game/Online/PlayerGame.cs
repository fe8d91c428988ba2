using Kesh.Client.App.Startup;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Engine.Tree;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Runtime;
using System.Diagnostics;

namespace Kesh.Client.Tests.Game.Online;

/// <summary>
/// Not a test of its own: the whole game of one player, in a process that <see cref="PlayerProcess"/> starts. It looks for
/// an opponent, plays, comes home, and tells on its output what happens.
/// </summary>
public sealed class PlayerGame
{
    private const double LongestFrame = 1.0 / 60.0;

    [Fact(Explicit = true)]
    public void Play()
    {
        if (PlayerOrders.Read() is not { } orders)
        {
            return;
        }

        using var sink = Log.AddSink(static (level, line) =>
        {
            if (level == LogLevel.Error)
            {
                Tell($"error {line.ReplaceLineEndings(" ")}");
            }
            else if (line.StartsWith("#photon#", StringComparison.Ordinal) && line.Contains("] On", StringComparison.Ordinal))
            {
                Tell($"room {line[(line.IndexOf(']') + 2)..].ReplaceLineEndings(" ")}");
            }
        });
        (Tweaks.Instance.AutoPlay, Tweaks.Instance.BreakOpponentStartRound) = (true, orders.KeepsRounds);
        var clock = new FastClock(orders.ClockFactor, orders.ClockBegin);
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, 750, 1334) { SystemLanguage = "English" };
        using var project = new ProjectInstaller(stage, new GameOptions
        {
            ContentFolder = orders.ContentFolder, DataFolder = orders.Folder, Clock = clock,
            IsUnwatched = true, FindAuthUrl = () => Task.FromResult(orders.AuthUrl),
        });
        using var results = Streams.Subscribe<PlayerBattleFinishData>(
            NetPlayerEvent.BattleFinish, data => Tell($"result {data.BattleWinnerType} {string.Join(',', data.RoundHistory)}"));
        using var rounds = Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, data =>
        {
            if (data.PlayerId == project.Level.Get<UserInfo>().Id.Value)
            {
                Tell($"preparation {data.RoundIndex} with {data.ShopData.Cards.Count} cards");
            }
        });
        using var fights = Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, static () => Tell("fight"));
        using var ends = Streams.Subscribe<PlayerEndRoundData>(NetPlayerEvent.RoundFinished, static data => Tell($"end {data.RoundResult}"));
        using var intros = Streams.Subscribe(UiEvent.StartIntro, () =>
        {
            Tell("intro");
            if (orders.Crash == Crash.AtIntro && NetworkUtils.Client.IsMasterClient)
            {
                System.Diagnostics.Process.GetCurrentProcess().Kill();
            }
        });
        using var replaced = Streams.Subscribe<Player>(UiEvent.BotReplace, static player => Tell($"bot for {player.PlayerId}"));
        using var bot = Streams.Subscribe<int>(UiEvent.StartDuelFightWithBotId, static _ => Tell("alone"));

        project.Start();
        using var commands = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            if (orders.Crash == Crash.WithResult && command is FightFinishCommand)
            {
                System.Diagnostics.Process.GetCurrentProcess().Kill();
            }
        });
        var last = clock.GetTimestamp();
        Until(() => ScreenType.Home.IsOpened());
        if (orders.RoomPort > 0)
        {
            project.Level.Get<SessionManager>().Session!.Esrv!.Rooms!.Port = orders.RoomPort;
        }

        var user = project.Level.Get<UserInfo>();
        TellHome();
        while (Enum.TryParse<FightMode>(Console.ReadLine(), out var mode))
        {
            last = clock.GetTimestamp();
            if (mode == FightMode.Duel)
            {
                // The button would lead beginners to a bot.
                Streams.Raise(UiEvent.StartEsrvMatchingClick);
            }
            else
            {
                Streams.Raise(UiEvent.FightButtonClick, mode);
            }

            Until(() => project.AppContext.AppPhase.Value == Client.Foundation.AppPhase.Battle);
            Until(() => project.AppContext.AppPhase.Value == Client.Foundation.AppPhase.Base && ScreenType.Home.IsOpened());
            Until(() => !project.Level.Get<EsrvManager>().IsWaiting);
            TellHome();
        }

        void TellHome() =>
            Tell($"{new PlayerAtHome(user.Id.Value, user.Rating.Value, user.Gold.Value, user.FightsCount.Value, user.WinCount.Value)}");

        void Until(Func<bool> condition)
        {
            while (!condition())
            {
                var seconds = clock.GetElapsedTime(last).TotalSeconds;
                if (seconds < LongestFrame)
                {
                    Thread.Sleep(1);
                    continue;
                }

                last = clock.GetTimestamp();
                loop.Step(seconds);
            }
        }
    }

    private static void Tell(string what) => Console.Out.WriteLine(PlayerProcess.Mark + what);
}
