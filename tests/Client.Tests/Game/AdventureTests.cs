/*
 * Plays adventure runs against a test server, with AutoPlay switched on so that the battles need
 * no input. A test starts at home, raises the event of the adventure button and calls StartMatch,
 * which waits until the match with a given number is ready. Two tests then force the result with a
 * debug event, while the third lets the fights run to their end. The constructor's subscription
 * collects the results that the client sends in _sent, which tells the tests when a match has
 * ended and what was reported about it.
 */
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Net.Commands;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Plays whole adventure runs automatically. Where the player could choose something, the first choice is taken.
/// </summary>
public sealed class AdventureTests : GameFixture
{
    /// <summary>
    /// Holds the results in the order of sending. xUnit creates a new instance for each test, so
    /// the count starts at zero and equals the number of matches that the test has finished.
    /// </summary>
    private readonly List<Amf> _sent = [];
    private readonly IDisposable _subscription;

    public AdventureTests()
    {
        Tweaks.Instance.AutoPlay = true;
        _subscription = Streams.Subscribe<CommandBase>(SyncEvent.SendEsrvCommand, command =>
        {
            // Other commands pass through the same event. If they were recorded too, the count
            // could no longer be compared with the number of the match.
            if (command.IsFightResult)
            {
                _sent.Add(command.ToAmf());
            }
        });
    }

    private BattleContext Battle => Get<BattleContext>();

    /// <summary>
    /// This works only while a battle's scene is loaded, and throws otherwise. The tests therefore
    /// call StartMatch before they use it or Figures.
    /// </summary>
    private Level Scene => Get<SceneManager>().Root!.Get<SceneLevel>()!.Level!;

    private PlayerManager Figures => Scene.Get<PlayerManager>();

    public override void Dispose()
    {
        _subscription.Dispose();
        base.Dispose();
    }

    [Fact]
    public void All_matches_of_a_run_take_place_in_one_scene_until_the_last_one_is_won()
    {
        StartAtHome();
        RunCommands("all_cards"); // Otherwise, the run's first deck would be the same as home's.
        Until(() => User.AvailCards.Count == User.Storage.Cards.Values.Count(static card => card.ShowInDeck), "the cards");
        var settings = User.Storage.AdventureSettings;
        // The cards are counted before the run, because cards won during the run increase
        // AvailCards. The old count is the lower limit for the deck below, the current one the
        // upper limit.
        var (gold, owned) = (User.Gold.Value, User.AvailCards.Count);
        var highest = User.Storage.AdventureDifficultys.Values.Max(static difficulty => difficulty.Level);
        Streams.Raise(UiEvent.AdventureModeButtonClick);
        // The second click must not start anything again. The count of loaded scenes at the end of
        // the test would show it.
        Streams.Raise(UiEvent.AdventureModeButtonClick);
        var bots = new HashSet<int>();
        for (var match = 1; match <= settings.MaxMatches; match++)
        {
            StartMatch(match);
            var run = User.AdventureMode;
            // The deck grows by one card after each match, unless all of the player's cards are in it already. A card
            // that was won in the run may arrive too late to be chosen.
            var most = User.Storage.CountStartDeck() + match - 1;
            // With a start deck of 8 cards, for example, match 3 allows at most 10. A player who
            // owned 9 before the run and has 10 now may have a deck of 9 or 10.
            Assert.InRange(run.Deck!.Cards.Count, int.Min(owned, most), int.Min(User.AvailCards.Count, most));
            Assert.Equal(run.Deck.Cards.Select(static card => card.CardId).Order(), Scene.Get<Teams>().Self.Deck.Select(static card => card.CardId).Order());
            // With a step of 2, matches 1 and 2 have level 0, matches 3 and 4 level 1. A step of 0
            // doesn't match the pattern, so the level stays 0 and nothing is divided by zero.
            var level = settings.IncDifficultyAfterMatches is var step and not 0 ? (match - 1) / step : 0;
            Assert.Equal(level, run.DifficultyLevel);
            // The run's level may grow beyond the difficulties that the content defines. The
            // opponent then keeps the highest one.
            Assert.Equal(int.Min(level, highest), ((Content.Battle.Bot.AdventureBot)Battle.BotConfig!.Type!).Difficulty!.Level);
            Assert.True(bots.Add(Battle.BotConfig.Id), "Nobody comes twice");
            Assert.Equal(settings.CountLifes, Figures.Lifes.Value);
            Assert.NotEmpty(run.Modifiers);
            Streams.Raise(DebugEvent.WinFight);
            Until(() => _sent.Count == match, $"the result of match {match}");
            Assert.Equal(("adventure", match, Battle.BotConfig.Id), (_sent[^1].GetString("type"), _sent[^1].GetInt("fightNumber"), _sent[^1].GetInt("botId")));
        }

        WaitForHome();
        Assert.True(User.Gold.Value > gold);
        Assert.False(User.AdventureMode.Active);
        // One loaded scene for the whole run proves that the matches shared it.
        Assert.Equal(1, Log.Count(static line => line.StartsWith("#app# OnSceneLoaded CoreGameplay")));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Lost_lives_stay_lost_and_a_defeat_ends_the_run()
    {
        StartAtHome();
        Streams.Raise(UiEvent.AdventureModeButtonClick);
        StartMatch(1);
        // Setting the value stands in for damage in the first match. The second match must start
        // with these 2 lives, while the full number stays as configured.
        Figures.Lifes.Value = 2;
        Streams.Raise(DebugEvent.WinFight);
        StartMatch(2);
        var full = User.Storage.AdventureSettings.CountLifes;
        Assert.Equal((2, full), (Figures.Lifes.Value, Figures.FullLifes.Value));
        Streams.Raise(DebugEvent.LoseFight);
        WaitForHome();

        // The next run starts with full lives, and a duel is an ordinary duel again.
        Streams.Raise(UiEvent.AdventureModeButtonClick);
        StartMatch(1);
        Assert.Equal(full, Figures.Lifes.Value);
        Streams.Raise(UiEvent.OfflinePlayerEscape);
        WaitForHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        // StartMatch doesn't fit here, because it also compares the fight's number.
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle && Battle.BattlePhase.Value == BattlePhase.RoundPreparation, "the duel");
        Assert.Equal(FightMode.Duel, Battle.FightMode);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Matches_are_really_fought()
    {
        StartAtHome();
        (User.Storage.AdventureSettings.CountLifes, User.Storage.GameSettings.MaxRoundsCount) = (2, 3);
        foreach (var opponent in User.Storage.Bots.Values.Select(static bot => bot.Type).OfType<Content.Battle.Bot.AdventureBot>())
        {
            opponent.Lifes = 2;
        }

        Streams.Raise(UiEvent.AdventureModeButtonClick);
        Until(() => _sent.Count > 0, "the end of the first match");
        // The content was changed to 2 lives and at most 3 rounds. A fight in which a round costs
        // one life therefore takes 2 or 3 rounds.
        Assert.InRange(_sent[0].GetInt("roundsCount"), 2, 3);
        Assert.Equal(User.AdventureMode.Modifiers.Count > 0, _sent[0]["modifiers"].AssocSize() > 0);
        // No debug event decides these matches, so the run may end with a defeat after any match
        // or with a win after the last.
        Until(() => !User.AdventureMode.Active, "the end of the run");
        WaitForHome();
        Assert.Empty(Errors);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    /// <summary>
    /// The phase of the app is tested first, so Battle isn't looked up outside a battle. The number
    /// tells the new match from the previous one, whose phase could otherwise satisfy the condition
    /// too early.
    /// </summary>
    private void StartMatch(int number)
    {
        Until(
            () => Project.AppContext.AppPhase.Value == AppPhase.Battle && Battle.FightNumber == number
                && Battle.BattlePhase.Value == BattlePhase.RoundPreparation,
            $"match {number}");
        Step(2);
    }

    private void WaitForHome()
    {
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base, "the way home");
        WaitFor(ScreenType.Home);
    }
}
