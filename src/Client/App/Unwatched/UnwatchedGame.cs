using System.Diagnostics;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.App.Unwatched;

/// <summary>Runs the whole game without a window or a player. Bots play on both sides.</summary>
public sealed class UnwatchedGame : IDisposable
{
    private const float FrameSeconds = 1f / 20f;

    private readonly SteppedGame _game;

    /// <param name="options">Settings of the game, such as its folders and the address of its server.</param>
    /// <param name="clock">The clock, which the server uses too.</param>
    public UnwatchedGame(GameOptions options, SimulatedClock clock)
    {
        Tweaks.Instance.AutoPlay = true;
        _game = new SteppedGame(options with { IsUnwatched = true }, clock, new Stage(new FrameLoop(), 750f, 1334f), FrameSeconds);
        _game.ComeHome();
    }

    public Storage Storage => _game.Get<Storage>();

    private UserInfo User => _game.Get<UserInfo>();

    /// <param name="opponent">The bot that plays Red.</param>
    /// <param name="player">
    /// A bot whose cards and castle the player takes, also for later duels; null to keep those that they have.
    /// </param>
    public DuelReport PlayDuel(Bot opponent, Bot? player = null)
    {
        if (player != null)
        {
            Borrow(player);
        }

        PlayerBattleFinishData? result = null;
        using var subscription = Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, data => result ??= data);
        var clock = _game.Stage.Loop.Clock;
        var start = clock.RealTime;
        var watch = Stopwatch.StartNew();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, opponent.Id);
        _game.Until(() => result != null, "the result");
        _game.Until(() => _game.IsHome, "home");
        return new DuelReport(opponent.Title, result!.BattleResult, [.. result.RoundHistory])
        {
            Player = player?.Title, Rating = User.Rating.Value,
            Seconds = (float)(clock.RealTime - start), Milliseconds = (int)watch.ElapsedMilliseconds,
        };
    }

    public void Dispose()
    {
        Tweaks.Instance.AutoPlay = false;
        _game.Dispose();
    }

    /// <summary>
    /// Gives the player a bot's cards and castle, and takes them to the lowest league in which the bot fights. The
    /// server doesn't know about this.
    /// </summary>
    private void Borrow(Bot bot)
    {
        User.BotId.Value = bot.Id;
        User.CastleLevel.Value = bot.CastleLevel;

        // Castles and rounds depend on the league.
        if (Storage.SortedLeagues.FirstOrDefault(league => league.Bots.Exists(entry => entry.Bot == bot)) is { } league)
        {
            User.Rating.Value = User.RatingMax.Value = league.GetRatingToAchieve();
        }

        User.Deck.Cards.Clear();
        User.Deck.Cards.AddRange(
            bot.Decks.GetRandom()!.Cards.Select(static entry => new CardInfo(entry.Card!)
            {
                LevelIndex = int.Clamp(entry.LevelIndex, 0, entry.Card!.Rarity?.Upgrades.Count ?? 0),
            }));
    }
}
