/*
 * Plays battles against bots inside a GameFixture and raises on Streams the messages that other
 * players' games would send, at moments when the battle may not expect them. One test sends random
 * messages through Say for a whole battle. The other two bring the battle to a certain point and
 * then interfere once: by ending the turns of bots, or by handing the game to a new master. Where
 * a test counts events, it subscribes before the battle starts, so that it misses none. Each test
 * finally demands that Errors is empty.
 */
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Engine.Scenes;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Other players' games send various messages at any time. The battle must always continue to its end.
/// </summary>
public sealed class UntimelyMessageTests : GameFixture
{
    /// <summary>
    /// This is 54,000 frames, or 15 minutes at 60 frames per second. The limit turns a battle that
    /// hangs into a failure that names its phase, instead of a loop without end.
    /// </summary>
    private const int MaxFrames = 60 * 60 * 15;

    /// <summary>
    /// xUnit creates a new instance for each test case, so the tweak is set before each game
    /// starts.
    /// </summary>
    public UntimelyMessageTests() => Tweaks.Instance.AutoPlay = true;

    [Theory]
    [InlineData(FightMode.Duel, 1)]
    [InlineData(FightMode.Duel, 2)]
    [InlineData(FightMode.Coop, 3)]
    [InlineData(FightMode.Coop, 4)]
    public void Messages_at_the_wrong_moment_dont_stop_a_battle(FightMode mode, int seed)
    {
        var chance = new Random(seed);
        var results = 0;
        using var finish = Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => results++);
        StartAtHome();
        Streams.Raise(UiEvent.StartBotFight, mode);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        var battle = Get<SceneManager>().Root!.Get<SceneLevel>()!.Level!;
        var players = battle.Get<BattleManager>().Players;
        for (var frame = 0; results == 0; frame++)
        {
            Assert.True(frame < MaxFrames, $"It hangs in {Get<BattleContext>().BattlePhase.Value}");
            // Messages go out on frames 0, 5, 10 and so on, in the name of the first player
            // outside the own team. If there is none, nothing is sent and no random number is used
            // up.
            if (frame % 5 == 0 && players.Find(player => player.Team != battle.Get<Teams>().Self?.Team) is { } other)
            {
                Say(other, chance.Next(7));
            }

            Step();
        }

        WaitFor(ScreenType.Home);
        Assert.Equal(1, User.FightsCount.Value);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// A bot's turn ends early, and its partner's turn begins. If the bot still placed cards, both could take the same
    /// cell.
    /// </summary>
    [Fact]
    public void A_bot_whose_turn_was_ended_places_no_more_cards()
    {
        var (ended, late) = (new HashSet<int>(), 0);
        using var turns = Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, turn =>
        {
            if (!turn.IsPicked)
            {
                // An id stays in the set for the rest of the test, so each later squad of that
                // player counts as late.
                ended.Add(turn.PlayerId);
            }
        });
        using var squads = Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, squad => late += ended.Contains(squad.PlayerId) ? 1 : 0);
        StartAtHome();
        Streams.Raise(UiEvent.StartBotFight, FightMode.Coop);
        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "the first preparation");
        var players = Get<SceneManager>().Root!.Get<SceneLevel>()!.Level!.Get<BattleManager>().Players;
        // FindAll picks the bots before the first message goes out, so a partner whose turn begins
        // in answer isn't ended too.
        foreach (var player in players.FindAll(static player => player is { IsBot: true, IsPicked: true }))
        {
            Streams.Raise(NetGlobalEvent.FightReady, player.PlayerId);
        }

        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundFight, "the fight");
        // If no turn had ended, the count of late squads would be 0 without proving anything.
        Assert.NotEmpty(ended);
        Assert.Equal(0, late);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The previous master left while it was dealing the cards of a round, so only one player has got them. The new
    /// master must deal the cards of the same round.
    /// </summary>
    [Fact]
    public void A_new_master_skips_no_round()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartBotFight, FightMode.Duel);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the battle");
        var battle = Get<SceneManager>().Root!.Get<SceneLevel>()!.Level!;
        var state = battle.Get<SharedState>();
        Until(() => state.Phase == RoundPhase.Decided, "the first round's end");
        var dealt = PlayerStartRoundData.Create(battle.Get<Teams>().GetOpponents()[0]!, 1);
        // The memory has to hold this message before Activate runs, because the new master takes
        // over from a state in which the old one had already begun to deal.
        battle.Get<BattleMemory>().Take(new RoomMessage((byte)NetGlobalEvent.RoundStarted, dealt, "gone", IsFromMaster: true));
        battle.Get<IGameController>().Activate(state);
        Until(() => state.IsPreparation, "the next preparation");
        // Round indices start at 0, so 1 is the second round. If the new master took the deal for
        // complete and went on to the next round, the index would be 2.
        Assert.Equal(1, state.RoundIndex);
        Assert.Empty(Errors);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { IsUnwatched = true };

    /// <summary>
    /// Raises the message at once, without checking whether it suits the battle's phase. The caller
    /// draws numbers from 0 to 6, and 6 reaches the default branch.
    /// </summary>
    private static void Say(Player player, int what)
    {
        var id = player.PlayerId;
        switch (what)
        {
            case 0:
                Streams.Raise(NetGlobalEvent.FightReady, id);
                break;
            case 1:
                Streams.Raise(NetMasterEvent.FightNotReady, id);
                break;
            case 2:
                Streams.Raise(NetMasterEvent.ReadyForBattle, id);
                break;
            case 3:
                Streams.Raise(NetMasterEvent.BuyCardUnit, BuyCardUnitData.Create(id, 1));
                break;
            case 4:
                // The card is made up here and not taken from the player's squad, so the battle
                // must cope with the sale of a card that the player may not have.
                Streams.Raise(NetMasterEvent.SellCardUnit, SellCardUnitData.Create(id, new ShopCard { UniqId = 5, CardId = 1 }));
                break;
            case 5:
                Streams.Raise(NetGlobalEvent.PlayerFocusChanged, PlayerFocusChangedData.Create(id, id % 2 == 0));
                break;
            default:
                Streams.Raise(NetMasterEvent.MasterPing, MasterPingData.Create(player, 1));
                break;
        }
    }
}
