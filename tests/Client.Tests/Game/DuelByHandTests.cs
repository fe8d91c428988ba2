/*
 * Plays duels through simulated touches: ScriptedHand clicks or drags at screen positions taken
 * from card buttons and free cells, and Do steps the game until the gesture is over. CanPlace
 * marks the moment when a round's hand is complete and no banner is open. PlayRound waits for that
 * moment, places the whole hand and starts the fight, so tests can chain rounds by calling it
 * again. Scene and Cards look up the current objects on each access, so they need a loaded scene
 * and, for the cards, the battle window.
 */
using System.Numerics;
using System.Reflection;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Rewards;
using Kesh.Content.Battle;
using Kesh.Content.Records;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;

namespace Kesh.Client.Tests.Game;

/// <summary>Plays duels as a player does, by touching what the windows show.</summary>
public sealed class DuelByHandTests : GameFixture
{
    /// <summary>Container with the objects of the current scene.</summary>
    private Client.Foundation.Container.Level Scene => Stage.Root.GetInChildren<Client.App.Scenes.SceneLevel>()!.Level!;

    /// <summary>Cards in the player's hand.</summary>
    private List<Node> Cards =>
        Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances;

    /// <summary>
    /// Upper limit of cards that are shown at once. More summons than this may be left, and then
    /// the rest follow as cards are placed.
    /// </summary>
    private int HandSize => User.Storage.GameSettings.BattleShopLimit;

    [Fact]
    public void A_duel_can_be_played_by_dragging_and_tapping()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");
        // This must come before the first PlayRound, because it asserts at its end that the squad
        // is still empty.
        TakeCardBack();
        while (!ScreenType.FightFinishDuel.IsOpened())
        {
            PlayRound();
            // The wait ends at either outcome, so the loop works for any number of rounds. Without
            // the second condition it would hang after each round that doesn't decide the duel.
            Until(() => ScreenType.FightFinishDuel.IsOpened() || CanPlace(), "the next round or the end");
        }

        LookAtCard();
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        LookAtReward();
        Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        // The array keeps the rewards for later, because CheckCounters expects the storage to be
        // empty once the player is home.
        var rewards = Get<FightRewardStorage>().Get().ToArray();
        Assert.NotEmpty(rewards);
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened(), "home");
        // The counters are checked as soon as home is open. At that moment they must still show
        // the amounts without the rewards.
        CheckCounters(rewards);
        // CheckCounters has ended the game and started it again, so this is home in the new
        // session.
        WaitFor(ScreenType.Home);

        Assert.Equal(AppPhase.Base, Project.AppContext.AppPhase.Value);

        Assert.Empty(Errors);
    }

    [Fact]
    public void The_field_adapts_when_the_window_changes_its_shape()
    {
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(CanPlace, "the hand");
        StepSeconds(0.5f);
        // A unit must be on the field before the size changes, since the test compares its home
        // position with the new layout.
        Do(new ScriptedHand(Stage).Drag(PlaceOfCard(), FreeCell()));
        StepSeconds(1f);
        var (ground, unit) = (Scene.Get<BattlegroundView>(), Scene.Get<BattleManager>().Squad[0]);
        var (size, width) = (Stage.Size, ground.SlotWidth);

        Stage.Size = new Vector2(1600, 1000);
        StepSeconds(0.5f);
        Assert.True(ground.SlotWidth > width);
        // The unit must have moved with the field, and the way back from its position to a cell
        // must give the same coordinates as before.
        Assert.Equal(ground.GetNormalViewPosition(unit.Coords.Row, unit.Coords.Col), unit.View!.Home);
        Assert.Equal(unit.Coords, ground.GetCoords(unit.View.Home));

        // The window changes its shape again after the preparation.
        PlayRound();
        StepSeconds(2f);
        // PlayRound returns once the fight has begun, so the old size comes back outside the
        // preparation. The slots must then have exactly their first width again.
        Stage.Size = size;
        StepSeconds(0.5f);
        Assert.Equal(width, ground.SlotWidth);
        Until(CanPlace, "the next round");
        Assert.Empty(Errors);
    }

    /// <summary>The player always taps on the same spot. Whenever a card is placed, the next one moves there.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void Each_fast_tap_on_one_spot_of_the_hand_places_a_card(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(CanPlace, "the hand");
        StepSeconds(0.5f);
        var (player, place) = (Scene.Get<PlayerManager>(), PlaceOfCard(isWide ? Cards[0] : Cards[^1]));
        // With three summons, left runs through 3, 2 and 1, and the summons must be 2, 1 and 0
        // after the taps. A single tap without effect fails the test.
        for (var left = player.Summons.Value; left > 0; left--)
        {
            Tap(0.4f);
            Assert.Equal(left - 1, player.Summons.Value);
        }

        Click(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Fight)!, ButtonRole.Fight);
        Until(() => Scene.Get<BattleContext>().BattlePhase.Value != BattlePhase.RoundPreparation, "the fight");

        // The player keeps tapping during the fight and while the next hand is dealt.
        while (Scene.Get<BattleContext>().BattlePhase.Value != BattlePhase.RoundPreparation || player.Summons.Value == 0 || Cards.Count == 0)
        {
            // The tap also lets 0.2 seconds pass, so this loop is what moves the fight forward
            // until the next hand has summons and cards.
            Tap(0.2f);
        }

        var (hand, taps) = (player.Summons.Value, 0);
        // The limit of 100 ends the loop if taps stop placing cards. For a hand of usual size, the
        // range below then fails.
        for (; player.Summons.Value > 0 && taps < 100; taps++)
        {
            Tap(0.2f);
        }

        // Each card needs at least one tap, and some taps may come too early. With a hand of 5,
        // between 5 and 18 taps are accepted.
        Assert.InRange(taps, hand, 3 * (hand + 1));
        Assert.Empty(Errors);

        void Tap(float pause)
        {
            Do(new ScriptedHand(Stage).Click(place));
            StepSeconds(pause);
        }
    }

    [Fact]
    public void The_hint_on_how_to_place_a_card_returns_in_each_round_until_a_unit_is_on_the_field()
    {
        var state = StartLongDuel();
        Until(CanPlace, "the hand");
        var hint = Window.GetWindow(ScreenType.HudNew)!.GetText(TextRole.Info)!.Text.Node.Parent!;
        Assert.True(hint.IsActive);
        // No card is placed, so the test only waits until the preparation runs out and the fight
        // starts with an empty squad.
        Until(() => !state.IsPreparation, "the first fight");
        Assert.False(hint.IsActive);
        Until(() => state.RoundIndex == 1 && CanPlace(), "the second round");
        Assert.True(hint.IsActive);
        var (squads, camera) = (Scene.Get<BattleManager>(), Scene.Get<Camera>());
        Assert.NotEmpty(squads.OpponentSquad);
        // The array reads the current size before the loop changes it, so the second pass restores
        // the original shape and tests it too.
        foreach (var size in new[] { new Vector2(1600, 900), Stage.Size })
        {
            Stage.Size = size;
            StepSeconds(0.5f);
            // The hint must not cover the opponent's units, so the home of each one has to lie
            // beyond the largest Y of the hint's box.
            Assert.All(squads.OpponentSquad, unit => Assert.True(camera.WorldToScreen(unit.View!.Home).Y > hint.Rect!.WorldBox.Max.Y));
        }

        // In the third round, the player takes a card before the hint appears.
        Until(() => state.RoundIndex == 2 && ScreenType.BonusCards.IsOpened() && Cards.Count == HandSize, "the third round");
        // CanPlace can't be used here, because it is false while the bonus cards are open. The
        // condition above therefore checks the full hand itself.
        StepSeconds(0.3f);
        var (touch, cell) = (new ScriptedHand(Stage), FreeCell());
        Do(touch.Press(PlaceOfCard()));
        Do(touch.MoveTo(cell));
        // The pointer is still down while the banner closes, so the card is held over the cell and
        // not placed yet. Holding it must be enough to keep the hint away.
        Until(CanPlace, "the end of the banner");
        Assert.False(hint.IsActive);
        Do(touch.Release(cell));
        Until(() => state.RoundIndex == 3 && CanPlace(), "the fourth round");
        // The released card is the only unit that the player has placed in the whole duel. In this
        // round the hint stays hidden because of that unit, not because of a held card.
        Assert.Single(squads.Squad);
        Assert.False(hint.IsActive);
        Assert.Empty(Errors);
    }

    /// <summary>The game misses the whole preparation, so the hand must not appear before the next one.</summary>
    [Fact]
    public void Cards_can_be_placed_after_a_standstill_that_began_with_a_round()
    {
        var state = StartLongDuel();
        PlayRound();
        Until(() => state is { RoundIndex: 1, IsPreparation: true }, "the second round");
        // The clock and the loop both jump by a minute in a single step, so the game gets no frame
        // in between in which it could deal the hand.
        Clock.Advance(60);
        Loop.Step(60);
        // Every frame up to the next round is checked, since a hand that appears only briefly
        // would be missed by one check at the end.
        while (state.RoundIndex == 1)
        {
            Step();
            Assert.Empty(Cards);
        }

        // Playing a round shows that the hand comes back and that its cards can be placed again.
        PlayRound();
        Assert.Empty(Errors);
    }

    /// <summary>The build refuses larger hands, because one card would be behind the fight button.</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void Each_card_of_the_largest_hand_that_authors_can_set_can_be_touched(bool isWide)
    {
        // The limit is read from the attribute on the setting, so the test follows when the limit
        // changes.
        var most = (int)typeof(GameSettings).GetField(nameof(GameSettings.BattleShopLimit))!.GetCustomAttribute<AtMostAttribute>()!.Highest;
        IsWide = isWide;
        StartAtHome();
        PrepareHand(most);
        // The extra summon makes up for the card that is placed below. Afterwards the summons
        // still equal the limit, so the hand is full while the fight button is visible.
        User.Storage.SortedLeagues[0].Rounds[0].StartSummons++;
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(CanPlace, "the hand");
        StepSeconds(0.5f);

        // The fight button appears when a card has been placed. Another card takes its place in the hand.
        Do(new ScriptedHand(Stage).Click(PlaceOfCard(Cards[^1])));
        Until(() => Scene.Get<PlayerManager>().Summons.Value == most && CanPlace(), "the next card");
        StepSeconds(1f);
        Assert.Equal(most, Cards.Count);
        // The topmost node at the middle of each select button must belong to that card. A fight
        // button or another card in front of it would be found instead and fail the test.
        Assert.All(Cards, card => Assert.True(Stage.Pointers.Top(PlaceOfCard(card))?.IsUnder(card)));
    }

    /// <summary>
    /// Drags a card to the field and quickly back again. On its way home, it must grow smoothly to its full size.
    /// </summary>
    private void TakeCardBack()
    {
        Until(CanPlace, "the hand");
        StepSeconds(0.5f);
        var moving = Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!.GetInnerRef(InnerRefRole.MovableCard)!.Node;
        var (hand, home) = (new ScriptedHand(Stage), PlaceOfCard());
        Do(hand.Press(home));
        Do(hand.MoveTo(FreeCell()));
        // The card stays over the field long enough to shrink. The check below needs a card that
        // is still small shortly after it has turned back.
        StepSeconds(0.4f);
        Do(hand.MoveTo(home));
        StepSeconds(0.1f - FrameSeconds);
        Assert.InRange(moving.LocalScale.X, 0.1f, 0.8f);
        Do(hand.Release(home));
        // Keeps the scale from the last frame in which the card was visible. If the card vanished
        // at once, this would stay 0, and if it vanished halfway, it would be below 0.85, so both
        // fail.
        var size = 0f;
        while (moving.Children[0].ActiveSelf)
        {
            size = moving.LocalScale.X;
            Step();
        }

        Assert.InRange(size, 0.85f, 1f);
        Assert.Empty(Scene.Get<BattleManager>().Squad);
    }

    private void LookAtCard()
    {
        var cards = WaitFor(ScreenType.FightFinishDuel).GetContainer(ContainerRole.OpponentCards)!.Instances;
        // The game ignores clicks on something new for a short time, so the pause must come before
        // the click.
        StepSeconds(1f);
        Do(new ScriptedHand(Stage).Click(cards[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node));
        Press(ScreenType.CardPopup, ButtonRole.Exit);
    }

    private void LookAtReward()
    {
        var rewards = WaitFor(ScreenType.FightRewardsDuel).GetContainer(ContainerRole.FirstItemsRow)!.Instances;
        StepSeconds(1f);
        Do(new ScriptedHand(Stage).Click(rewards[0].Get<ReferenceView>()!.GetButton(ButtonRole.MoneyInfo)!.Button.Node));
        Until(() => ScreenType.InfoBubble.IsOpened(), "what the reward is");
        StepSeconds(0.5f);
        // The click lands near a corner of the stage. It must close the bubble.
        Do(new ScriptedHand(Stage).Click(new Vector2(5, 5)));
        Until(() => !ScreenType.InfoBubble.IsOpened(), "the bubble's end");
    }

    /// <summary>
    /// Checks that the rewards fly to the counters exactly once. The counters start with the values from before the
    /// battle and end with those of the server.
    /// </summary>
    private void CheckCounters(FightRewardInfo[] rewards)
    {
        Assert.Empty(Get<FightRewardStorage>().Get());
        var wrappers = Scene.Get<WrappersContainer>();
        // LastValue already contains the reward, while CurrentValue is what the counter shows.
        // With 100 gold and a reward of 20, they are 120 and 100 until the reward arrives. This
        // holds only if each type occurs once among the rewards.
        Assert.All(rewards, reward =>
        {
            var wrapper = wrappers.Get(reward.Type)!;
            Assert.Equal(wrapper.LastValue - reward.Count, wrapper.Value.CurrentValue);
        });
        // Gives the rewards time to reach the counters. After that, both values must agree.
        StepSeconds(3f);
        Assert.All(rewards, reward => Assert.Equal(wrappers.Get(reward.Type)!.LastValue, wrappers.Get(reward.Type)!.Value.CurrentValue));
        // The shown values are stored before the game ends, because the counters and their scene
        // are looked up anew in the next session.
        var shown = rewards.Select(reward => wrappers.Get(reward.Type)!.Value.CurrentValue).ToArray();
        EndGame();
        StartAtHome();
        Assert.Equal(shown, rewards.Select(reward => Scene.Get<WrappersContainer>().Get(reward.Type)!.LastValue));
    }

    /// <summary>Starts a duel that doesn't end after a few lost rounds.</summary>
    private SharedState StartLongDuel()
    {
        // The limits can be changed only when the user's storage is loaded, and must be changed
        // before the duel starts. With nine rounds to win, the player can lose several without
        // placing a card.
        StartAtHome();
        (User.Storage.GameSettings.WinRoundsCount, User.Storage.GameSettings.MaxRoundsCount) = (9, 9);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");
        return Scene.Get<SharedState>();
    }

    /// <summary>
    /// With a limit of 5 and 7 summons left, five cards must be there; with 3 left, three. An empty
    /// hand is ruled out separately, because 0 cards and 0 summons would match too.
    /// </summary>
    private bool CanPlace() => Scene.Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation
        && Cards.Count > 0 && Cards.Count == Math.Min(HandSize, Scene.Get<PlayerManager>().Summons.Value)
        && !ScreenType.RoundPopup.IsOpened() && !ScreenType.BonusCards.IsOpened();

    private void PlayRound()
    {
        Until(CanPlace, "the hand");
        StepSeconds(0.5f);
        var (player, battle) = (Scene.Get<PlayerManager>(), Scene.Get<BattleManager>());
        var placed = battle.Squad.Count;
        var hand = player.Summons.Value;
        // At least one card is needed for the drag below.
        Assert.InRange(hand, 1, 9);

        // One card is dragged, the others are tapped.
        Do(new ScriptedHand(Stage).Drag(PlaceOfCard(), FreeCell()));
        // The dragged card must have landed before units and summons are compared. One more unit
        // and one summon less show that it was placed exactly once.
        StepSeconds(1f);
        Assert.Equal((placed + 1, hand - 1), (battle.Squad.Count, player.Summons.Value));
        while (player.Summons.Value > 0)
        {
            var left = player.Summons.Value;
            Do(new ScriptedHand(Stage).Click(PlaceOfCard()));
            // Each tap is awaited on its own, so PlaceOfCard reads the hand again only after the
            // previous card has left it.
            Until(() => player.Summons.Value == left - 1, "a tapped card on the field");
            StepSeconds(0.5f);
        }

        Press(ScreenType.HudNew, ButtonRole.Fight);
        // Returns only when the preparation is over, so a caller that waits for CanPlace next gets
        // the following round and not this one.
        Until(() => Scene.Get<BattleContext>().BattlePhase.Value != BattlePhase.RoundPreparation, "the fight");
    }

    private Vector2 PlaceOfCard() => PlaceOfCard(Cards[0]);

    private static Vector2 PlaceOfCard(Node card) => ScriptedHand.PlaceOf(card.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);

    /// <summary>
    /// Searches row by row for the first cell without a unit or mob and converts its position in
    /// the world to one on the screen. The result is valid only for the current stage size and
    /// squad, so it is computed anew for each drag.
    /// </summary>
    private Vector2 FreeCell()
    {
        var slots = Scene.Get<SlotManager>();
        for (var row = 0; row < slots.Rows; row++)
        {
            for (var col = 0; col < slots.Cols; col++)
            {
                var cell = new Simulation.Field.Coords(row, col);
                if (slots.FindUnit(cell) == null && !slots.IsBusyByMob(cell))
                {
                    return Scene.Get<Camera>().WorldToScreen(Scene.Get<BattlegroundView>().GetNormalViewPosition(row, col));
                }
            }
        }

        throw new InvalidOperationException("No cell is free");
    }

    /// <summary>
    /// The gesture goes on only while the game is stepped, so the test steps until it is completed
    /// instead of blocking on the task.
    /// </summary>
    private void Do(Task gesture) => Until(() => gesture.IsCompleted, "a gesture");
}
