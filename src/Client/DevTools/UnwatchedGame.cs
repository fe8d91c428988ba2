using System.Diagnostics;
using Kesh.Client.App;
using Kesh.Client.App.Player;
using Kesh.Client.App.Startup;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Net.Connection;
using Kesh.Runtime;

namespace Kesh.Client.DevTools;

/// <summary>
/// The whole game without a window and without a player: bots play on both sides, as fast as the computer can. Time is
/// simulated, and stands still while an answer of the server is under way.
/// </summary>
public sealed class UnwatchedGame : IDisposable
{
    private const float FrameSeconds = 1f / 20f;

    /// <summary>Real seconds: what takes longer never ends.</summary>
    private const double Patience = 60.0;

    private readonly FrameLoop _loop = new();
    private readonly Stage _stage;
    private readonly ProjectInstaller _project;
    private readonly SimulatedClock _clock;

    /// <param name="options">Where the game finds its files and its server.</param>
    /// <param name="clock">Shared with the server.</param>
    public UnwatchedGame(GameOptions options, SimulatedClock clock)
    {
        _clock = clock;
        _stage = new Stage(_loop, 750f, 1334f);
        _project = new ProjectInstaller(_stage, options with { Clock = clock, IsUnwatched = true });
        Tweaks.Instance.AutoPlay = Tweaks.Instance.SkipPopupsOnStart = true;
        _project.Start();
        Until(IsHome, "home");
    }

    public Storage Storage => _project.Level.Get<Storage>();

    private UserInfo User => _project.Level.Get<UserInfo>();

    /// <param name="opponent">Plays Red.</param>
    /// <param name="player">Lends the player his cards and his castle; none leaves him his own.</param>
    public DuelReport PlayDuel(Bot opponent, Bot? player = null)
    {
        if (player != null)
        {
            Borrow(player);
        }

        PlayerBattleFinishData? result = null;
        using var subscription = Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, data => result ??= data);
        var start = _loop.Clock.RealTime;
        var watch = Stopwatch.StartNew();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, opponent.Id);
        Until(() => result != null, "the result");
        Until(IsHome, "home");
        return new DuelReport(opponent.Title, result!.BattleResult, [.. result.RoundHistory])
        {
            Player = player?.Title, Rating = User.Rating.Value,
            Seconds = (float)(_loop.Clock.RealTime - start), Milliseconds = (int)watch.ElapsedMilliseconds,
        };
    }

    public void Dispose()
    {
        Tweaks.Instance.AutoPlay = Tweaks.Instance.SkipPopupsOnStart = false;
        _project.Dispose();
        _stage.Dispose();
        _loop.Dispose();
    }

    /// <summary>Only here: the server keeps the player as he is.</summary>
    private void Borrow(Bot bot)
    {
        User.BotId.Value = bot.Id;
        User.CastleLevel.Value = bot.CastleLevel;

        // As strong as others see him: castles and rounds go by it.
        if (Storage.SortedLeagues.FirstOrDefault(league => league.Bots.Exists(entry => entry.Bot == bot)) is { } league)
        {
            User.Rating.Value = User.RatingMax.Value = league.Rating + 1;
        }

        User.Deck.Cards.Clear();
        User.Deck.Cards.AddRange(bot.Decks[0].Cards.Select(static entry => new CardInfo(entry.Card!) { LevelIndex = int.Max(0, entry.LevelIndex) }));
    }

    /// <summary>Whatever may have opened above.</summary>
    private bool IsHome() => _project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened();

    private void Until(Func<bool> condition, string what)
    {
        var wait = Stopwatch.StartNew();
        while (!condition())
        {
            if (wait.Elapsed.TotalSeconds > Patience)
            {
                throw new TimeoutException($"Waited in vain for {what}. On top: {_project.AppContext.TopScreen.Value}");
            }

            Step();
        }
    }

    private void Step()
    {
        var isBusy = _project.AppContext.AppPhase.Value == AppPhase.Loading || _project.Level.Get<EsrvManager>().IsWaiting;
        _clock.Advance(isBusy ? 0f : FrameSeconds);
        _loop.Step(isBusy ? 0f : FrameSeconds);
        if (isBusy)
        {
            Thread.Yield();
        }
    }
}
