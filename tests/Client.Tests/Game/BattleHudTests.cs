/*
 * Runs a whole client in simulated frames and checks what a player would see of the hud and the
 * hand during a battle. Most tests call StartBattle, which starts a duel with a hand of three
 * cards and returns when that hand is there. They then send pointer and key input to the stage, or
 * raise events on the streams, and let time pass with Step, StepSeconds and Until. The results are
 * read from the hud's window and from the objects of the battle's level, such as the squad, the
 * slots and the player's cards. Places on the screen depend on the camera and the window's size,
 * so a test that resizes the window steps some frames before it computes them.
 */
using System.Numerics;
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.Screens;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Records;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests the hud, which shows the hand, the buttons and the clock over a battle. The preparation doesn't end by itself,
/// because it has no time limit and the opponent takes very long to get ready.
/// </summary>
public sealed class BattleHudTests : GameFixture
{
    /// <summary>Time for which the opponent thinks, in seconds.</summary>
    private const int Long = 1000;

    /// <summary>
    /// Finds the battle's level below the stage's root at each access, so it must not be read
    /// before the battle's scene exists. The tests get the managers and views of the running battle
    /// through it.
    /// </summary>
    private Client.Foundation.Container.Level Battle => Stage.Root.GetInChildren<SceneLevel>()!.Level!;

    /// <summary>
    /// Looks the window up at each access. StartBattle checks IsOpened before it counts the cards,
    /// so that nothing is read through this property too early.
    /// </summary>
    private static Window Hud => Window.GetWindow(ScreenType.HudNew)!;

    /// <summary>The views of the cards in the hand.</summary>
    private static List<ReferenceView> Cards =>
        Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances.ConvertAll(static card => card.Get<ReferenceView>()!);

    /// <summary>
    /// Counts the views in the container, whether they can be seen or not. A card whose view is
    /// still there with the state Invisible, for example while it is being dragged, is included.
    /// </summary>
    private static int CardsInHand => Cards.Count;

    /// <summary>
    /// Stops in the intro and therefore raises the start event itself. StartBattle would return
    /// only when the hand has been dealt, long after the moment that is checked here.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Before_a_battle_the_cards_of_both_players_come_from_the_middle(bool isWide)
    {
        IsWide = isWide;
        StartAtHome();
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");

        // Both sides have arrived, but their last cards haven't left the middle yet.
        StepSeconds(0.35f);
        var intro = (BattleIntroWindow)Window.GetWindow(ScreenType.BattleIntro)!;

        // On their way to the decks, the cards must not cross the names above them.
        Assert.True(!isWide || intro.CardStartPoint!.Node.WorldPosition.Y < intro.GetText(TextRole.Name)!.Text.Node.WorldPosition.Y);
        // The last card of each container stands for its whole side, because it is the one that is
        // still waiting in the middle.
        foreach (var role in new[] { ContainerRole.PlayerCards, ContainerRole.OpponentCards })
        {
            var card = intro.GetContainer(role)!.Instances[^1].Get<ReferenceView>()!.GetInnerRef(InnerRefRole.Card)!.Node;
            // The length of the difference counts an offset in any direction. Less than 1 means
            // that the card is practically still at its start point.
            Assert.True((card.WorldPosition - intro.CardStartPoint!.Node.WorldPosition).Length() < 1f);
        }
    }

    /// <summary>
    /// In wide windows, the field is visible through the colours of the intro. A slow frame may skip the moment at
    /// which they open.
    /// </summary>
    [Theory]
    [InlineData(0.02)]
    [InlineData(5)]
    public void The_cover_of_the_opponents_half_appears_only_when_the_intro_opens(double slowFrame)
    {
        IsWide = true;
        StartAtHome();
        PrepareHand(3);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");
        // Two seconds later the intro still covers the screen, but the field exists behind it. The
        // opponent's castle must already be active there while the cover of their half is still
        // hidden.
        StepSeconds(2f);
        var ground = Battle.Get<BattlegroundView>();
        Assert.Equal((true, false), (ground.NexusTop.Node.IsActive, ground.LockedArea.IsShown));

        // This is a single frame of the given length. With 5 seconds, it can jump over the whole
        // rest of the intro, so the cover must appear even if no frame falls on the moment of the
        // opening.
        Loop.Step(slowFrame);
        Until(() => !ScreenType.BattleIntro.IsOpened(), "the end of the intro");
        // This is checked right after the intro has closed and before the test waits for the hand.
        // A cover that came together with the cards would be too late.
        Assert.True(ground.LockedArea.IsShown);
        Until(() => CardsInHand == 3, "the hand");
        Assert.Equal(1f, ground.LockedArea.Node.Get<AlphaGroup>()!.Alpha);
    }

    /// <summary>The lighter bar behind the main one normally follows later.</summary>
    [Fact]
    public void The_bar_of_a_fallen_castle_is_empty_at_once()
    {
        StartBattle();
        // Insets.Z is the width that the mask cuts off the bar. If it equals the width of the
        // rectangle, nothing of the bar is left.
        var trail = Hud.GetObject(ObjectRole.OpponentHpMask)!.Get<RectMask>()!;
        var castle = Battle.Get<PlayerManager>().OpponentCastleHp;
        castle.Value /= 2;
        StepSeconds(0.1f);
        // Half of the castle's points are gone, so the trail will have to lose half of its width.
        // After 0.1 seconds it has lost less than a quarter, which shows that it really follows
        // later.
        Assert.True(trail.Insets.Z < trail.Node.Rect!.Size.X / 4f);
        castle.Value = 0;
        StepSeconds(0.1f);
        // The same 0.1 seconds must now be enough for the full width. A trail that still moved at
        // its normal pace would fail here.
        Assert.Equal(trail.Node.Rect!.Size.X, trail.Insets.Z);
    }

    /// <summary>
    /// Follows one round from a first card over being ready, cancelling and a second card to a
    /// third card that is still flying when the player gets ready again.
    /// </summary>
    [Fact]
    public void A_player_who_is_ready_can_cancel_that_and_place_more_cards()
    {
        StartBattle();
        var (player, squad) = (Battle.Get<PlayerManager>(), Battle.Get<BattleManager>().Squad);
        // Remembers the summons before the first card. Each placed card costs one, so two placed
        // cards must leave this number minus 2, and the attempt while the player is ready must
        // cost nothing.
        var cards = player.Summons.Value;
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => squad.Count == 1, "a card on the field");
        StepSeconds(1f);
        Press(ScreenType.HudNew, ButtonRole.Fight);
        Until(() => CardsInHand == 0, "the folded hand");
        // The player is ready and the hand is folded, so this request must not place a card. The
        // two seconds after it are enough for a card to land if it were placed after all.
        Streams.Raise(DebugEvent.UseBattleCard);
        StepSeconds(2f);
        Assert.Single(squad);

        Press(ScreenType.HudNew, ButtonRole.Cancel);
        Until(() => CardsInHand > 1, "the hand");
        StepSeconds(2f);
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => squad.Count == 2, "another card on the field");
        Assert.Equal((cards - 2, BattlePhase.RoundPreparation), (player.Summons.Value, Battle.Get<BattleContext>().BattlePhase.Value));

        // The player clicks "Fight!" twice while the next card is still flying. They are ready when it has landed and
        // the others know of it.
        var squadsWhenReady = new List<int>();
        var state = Battle.Get<SharedState>();
        // Records how many units the shared state holds for the player at the very moment of the
        // message. The expected list [3] checks two things: the third unit was known before the
        // message, and the two clicks caused one message, not two.
        using var ready = Streams.Subscribe<int>(NetGlobalEvent.FightReady, id => squadsWhenReady.Add(state.GetState(id)!.SquadInfo.Count));
        StepSeconds(1f);
        Streams.Raise(DebugEvent.UseBattleCard);
        // Two frames start the card's flight but don't finish it, so both clicks come while it is
        // in the air.
        Step(2);
        Hud.GetButton(ButtonRole.Fight)!.Button.Click();
        Hud.GetButton(ButtonRole.Fight)!.Button.Click();
        StepSeconds(1f);
        Assert.Equal([3], squadsWhenReady);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Mixes a unit of an earlier round with units of this round, because the button must depend on
    /// the latter alone.
    /// </summary>
    [Fact]
    public void The_button_for_the_fight_is_there_while_a_card_of_this_round_is_on_the_field()
    {
        StartBattle();
        var (player, squad) = (Battle.Get<PlayerManager>(), Battle.Get<BattleManager>().Squad);
        var fight = Hud.GetButton(ButtonRole.Fight)!.Button.Node;
        // The copy has an id of its own, far from those of the dealt cards, so the unit can't be
        // confused with a card in the hand. The card in the list stays unchanged.
        var old = player.ShopData.Cards[0] with { UniqId = 1000 };
        // The round index -1 marks the unit as older than the current round. It is added to the
        // squad directly and stays at index 0, so that TakeBack, which uses the end of the list,
        // doesn't touch it.
        squad.Add(new SquadUnit(new ScreenCardInfo(User.Storage.Cards[old.CardId], old), player.PlayerId, summonRoundIndex: -1)
        {
            Coords = new Coords(0, 0), IsStationary = true,
        });
        Assert.False(fight.IsActive);
        // The number of this round's units goes from 0 to 2, then to 1, where the button must
        // stay, to 0, where it must disappear although the old unit is still there, and back to 1.
        PlaceCard();
        PlaceCard();
        TakeBack();
        Assert.True(fight.IsActive);
        TakeBack();
        Assert.False(fight.IsActive);
        PlaceCard();
        Assert.True(fight.IsActive);
        Assert.Empty(Errors);

        void PlaceCard()
        {
            // The count must be read before the event is raised, because the wait below compares
            // with it.
            var count = squad.Count;
            Streams.Raise(DebugEvent.UseBattleCard);
            Until(() => squad.Count > count, "a card on the field");
            StepSeconds(1f);
        }

        // Drags the newest unit off the field, which returns its card to the hand.
        void TakeBack()
        {
            var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
            // This point is beside the field: at 2% of the window's width, and at half the screen
            // height of the first row.
            var outside = new Vector2(Stage.Size.X * 0.02f, camera.WorldToScreen(field.GetNormalViewPosition(0, 0)).Y * 0.5f);
            // The scripted drag advances with the frames, so it is not over when this call
            // returns. The test has to step until it is completed.
            var drag = new ScriptedHand(Stage).Drag(camera.WorldToScreen(squad[^1].View!.Home), outside);
            Until(() => drag.IsCompleted, "the end of the drag");
            StepSeconds(1f);
        }
    }

    /// <summary>
    /// The frame after the press takes longer than a long press, for example because the computer is busy.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_card_that_is_released_in_the_next_frame_is_placed_however_long_that_takes(bool isNextFrame)
    {
        StartBattle();
        var card = Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances[0].Get<ReferenceView>()!;
        // The place is computed once, so that the press and the release hit the same point and the
        // input can't be taken for a drag.
        var place = ScriptedHand.PlaceOf(card.GetButton(ButtonRole.Select)!.Button.Node);
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: place));
        // One short frame keeps the press a tap, even though the release is followed by a frame of
        // 0.6 seconds. In the other case, the card is held for 0.7 seconds before the release,
        // which is a long press and places nothing.
        if (isNextFrame)
        {
            Step();
        }
        else
        {
            StepSeconds(0.7f);
        }

        Stage.Send(new InputEvent(InputKind.PointerUp, Position: place));
        // A single frame of 0.6 seconds comes after the release has been sent. If the length of
        // this frame counted as holding time, the tap would wrongly become a long press.
        Stage.Loop.Step(0.6);
        StepSeconds(2f);
        Assert.Equal(isNextFrame ? 1 : 0, Battle.Get<BattleManager>().Squad.Count);
    }

    /// <summary>
    /// Differs from the longer test of cancelling in that the hand is still folding when the player
    /// changes their mind.
    /// </summary>
    [Fact]
    public void A_player_can_cancel_being_ready_before_the_hand_has_folded()
    {
        StartBattle();
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => CardsInHand == 2, "a card on the field");
        StepSeconds(1f);
        Press(ScreenType.HudNew, ButtonRole.Fight);
        // Makes sure that the test is early enough. With an empty hand, the folding would be over
        // and the click on Cancel would try something else.
        Assert.NotEqual(0, CardsInHand);
        Hud.GetButton(ButtonRole.Cancel)!.Button.Click();
        // Three seconds are enough for the folding to finish if cancelling hadn't stopped it. The
        // two cards must still be there afterwards.
        StepSeconds(3f);
        Assert.Equal(2, CardsInHand);
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => Battle.Get<BattleManager>().Squad.Count == 2, "another card on the field");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// While the card is flying, the partner's units may take the last free cells. A cell whose unit the player is
    /// dragging isn't free either.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_tapped_card_returns_to_the_hand_if_there_is_no_free_cell_when_it_lands(bool areDragged)
    {
        StartBattle();
        var (player, squad, slots) = (Battle.Get<PlayerManager>(), Battle.Get<BattleManager>().Squad, Battle.Get<SlotManager>());
        var cards = player.Summons.Value;
        Streams.Raise(DebugEvent.UseBattleCard);
        // After three frames the tapped card is in the air. The cells are filled now, between its
        // start and its landing.
        Step(3);
        // Goes through the cells row by row: the quotient is the row and the remainder is the
        // column. With four columns, for example, cell 6 would be row 1, column 2. The ids from
        // 1000 on keep the units apart from each other and from the dealt cards.
        for (var cell = 0; cell < slots.Rows * slots.Cols; cell++)
        {
            var card = new ShopCard { UniqId = 1000 + cell, CardId = player.ShopData.Cards[0].CardId };
            squad.Add(new SquadUnit(new ScreenCardInfo(User.Storage.Cards[card.CardId], card), 0, 0)
            {
                Coords = new Coords(cell / slots.Cols, cell % slots.Cols), IsStationary = !areDragged, IsTeammateUnit = !areDragged,
            });
            if (areDragged)
            {
                // A dragged unit gives up its coordinates here, so they no longer tell which cell
                // it came from. The landing card must nevertheless treat that cell as taken.
                squad[^1].OnDragStart();
                squad[^1].Coords = default;
            }
        }

        // The units were added to the squad directly, so the slots must be told to look at it
        // again before the card lands.
        slots.UpdateSlots();
        StepSeconds(1f);
        // The card is back without a loss: the summons, the reserved summons and the number of
        // cards are the same as before the tap.
        Assert.Equal((cards, cards, 3), (player.Summons.Value, player.ReservedSummons, CardsInHand));
        Assert.All(Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances, static card =>
            Assert.Equal(StateRole.Visible, card.Get<ReferenceView>()!.LastState));

        // The first unit was put on cell 0, so removing it frees row 0, column 0. As this is the
        // one free cell, the next tapped card must land exactly there.
        squad.RemoveAt(0);
        slots.UpdateSlots();
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => player.Summons.Value == cards - 1, "the card on the field");
        Assert.Equal(new Coords(0, 0), squad[^1].Coords);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Uses the same key for both directions, and the second press must close just the question and
    /// not the hud behind it.
    /// </summary>
    [Fact]
    public void The_Escape_key_asks_whether_to_leave_and_then_closes_the_question()
    {
        StartBattle();
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)Key.Escape));
        WaitFor(ScreenType.FightEscape);
        StepSeconds(1f);
        // The key is released between the two presses, so that the second KeyDown is a press of
        // its own.
        Stage.Send(new InputEvent(InputKind.KeyUp, Key: (int)Key.Escape));
        Step();
        Stage.Send(new InputEvent(InputKind.KeyDown, Key: (int)Key.Escape));
        Until(static () => !ScreenType.FightEscape.IsOpened(), "the end of the question");
        Assert.True(ScreenType.HudNew.IsOpened());
    }

    /// <summary>
    /// The question closes whenever another window does. The end of a hint or a bubble must not close a question that
    /// the player has just asked for.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_can_ask_to_leave_while_a_hint_explains_something(bool isKey)
    {
        StartBattle();
        ScreenType.Hint.Open("This tile is taken");
        if (!isKey)
        {
            new SimpleInfoBubbleContext { Text = "A bubble", Anchor = Hud.GetButton(ButtonRole.Chat)!.Button.Node.Rect }.Open();
        }

        StepSeconds(0.5f);
        if (isKey)
        {
            Strike(Key.Escape);
        }
        else
        {
            // The whole click fits into one frame, so the bubble closes only after the question has opened.
            var place = ScriptedHand.PlaceOf(Hud.GetButton(ButtonRole.Exit)!.Button.Node);
            Stage.Send(new InputEvent(InputKind.PointerDown, 0, place));
            Stage.Send(new InputEvent(InputKind.PointerUp, 0, place));
        }

        StepSeconds(1f);
        // Both parts matter: the hint has ended, and its end has not taken the question with it.
        Assert.Equal((true, false), (ScreenType.FightEscape.IsOpened(), ScreenType.Hint.IsOpened()));
    }

    /// <summary>Many players give up right after a lost round, while a banner still announces the next one.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_can_ask_to_leave_while_a_banner_announces_the_next_round(bool isKey)
    {
        StartBattle();
        // With three lives, the opponent survives the lost round and the battle goes on to a next
        // one. With a single life, winning the round would end the battle.
        Battle.Get<PlayerManager>().OpponentLifes.Value = 3;
        Streams.Raise(DebugEvent.WindRound);
        WaitFor(ScreenType.BonusCards);
        StepSeconds(0.3f);
        if (isKey)
        {
            Strike(Key.Escape);
        }
        else
        {
            Click(Hud.GetButton(ButtonRole.Exit)!, ButtonRole.Exit);
        }

        // Four seconds let the banners end by themselves. The question must still be open then,
        // because the next step presses its Cancel button.
        StepSeconds(4f);
        Press(ScreenType.FightEscape, ButtonRole.Cancel);
        // The rest checks that the interruption hasn't disturbed the round: three cards are dealt
        // again, and one of them can be placed.
        Until(static () => CardsInHand == 3, "the next round's hand");
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => Battle.Get<BattleManager>().Squad.Count == 1, "a card on the field");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Covers the whole way of an emoji: opening and folding the choice, sending, the pause until
    /// the next one, and an answer from the opponent.
    /// </summary>
    [Fact]
    public void Players_can_send_one_emoji_at_a_time()
    {
        StartBattle();
        var (plate, chat) = (Hud.GetInnerRef(InnerRefRole.Fight)!, Hud.GetButton(ButtonRole.Chat)!);
        Touch(chat.Button.Node);
        Assert.Equal(StateRole.Unfold, plate.LastState);
        // A touch on the clock's text, which is outside of the choice, must fold it without
        // sending anything.
        Touch(Hud.GetText(TextRole.TimerPrepare)!.Text.Node);
        Assert.Equal(StateRole.Fold, plate.LastState);

        var said = new List<SendSmileData>();
        using var heard = Streams.Subscribe<SendSmileData>(NetGlobalEvent.SendSmile, said.Add);
        Touch(chat.Button.Node);
        // The second entry is used because it differs from the default first one. It must belong
        // to the second emoji of the player's deck, which is compared below.
        Touch(plate.GetContainer(ContainerRole.Plate)!.Instances[1].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node);
        // Sending folds the choice and blocks the button at once, while the player's own emoji is
        // still visible.
        Assert.Equal((StateRole.Fold, false), (plate.LastState, chat.Interactable));
        Assert.Equal(User.EmojiDeck[1].Id, Assert.Single(said).EmojiId);
        Assert.Contains(Hud.GetContainer(ContainerRole.TeammateSmiles)!.Instances, static face => face.IsActive);

        // A player can send the next emoji only when the previous one has disappeared.
        Touch(chat.Button.Node);
        Assert.Equal(StateRole.Fold, plate.LastState);
        Until(() => chat.Interactable, "the end of the emoji");
        Assert.DoesNotContain(Hud.GetContainer(ContainerRole.TeammateSmiles)!.Instances, static face => face.IsActive);

        var opponent = Battle.Get<Teams>().GetOpponents().OfType<Player>().First();
        // The opponent's emoji arrives through the same event as the player's own. The id of the
        // player inside the message decides in which container the face appears.
        Streams.Raise(NetGlobalEvent.SendSmile, SendSmileData.Create(opponent.PlayerId, User.EmojiDeck[0].Id));
        Until(() => Hud.GetContainer(ContainerRole.OpponentSmiles)!.Instances.Exists(static face => face.IsActive), "the answer");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// A double click on the button opens or closes the choice once. A press after a longer pause, or after a touch
    /// somewhere else, counts for itself.
    /// </summary>
    /// <param name="pause">Time between two presses, in seconds.</param>
    [Theory]
    [InlineData(0.05f, true)]
    [InlineData(0.35f, true)]
    [InlineData(0.45f, false)]
    [InlineData(1f, false)]
    public void A_double_click_opens_the_choice_of_emoji_and_the_next_one_closes_it(float pause, bool isDoubleClick)
    {
        StartBattle();
        var (plate, chat) = (Hud.GetInnerRef(InnerRefRole.Fight)!, Hud.GetButton(ButtonRole.Chat)!.Button.Node);
        PressTwice();
        // The limit lies between 0.35 and 0.45 seconds. Below it, the second press is ignored and
        // the choice stays open. Above it, the second press counts and folds the choice again.
        Assert.Equal(isDoubleClick ? StateRole.Unfold : StateRole.Fold, plate.LastState);
        StepSeconds(1f);
        PressTwice();
        // Both cases end folded. After a double click, the choice was open and the pair closes it
        // once. After two separate presses, it was folded, opens and folds again.
        Assert.Equal(StateRole.Fold, plate.LastState);

        Press(chat);
        Press(Hud.GetText(TextRole.TimerPrepare)!.Text.Node);
        Assert.Equal(StateRole.Fold, plate.LastState);
        // This press comes just a few frames after the previous one on the same button. It must
        // still count, because the touch on the clock's text lies between them.
        Press(chat);
        Assert.Equal(StateRole.Unfold, plate.LastState);

        void PressTwice()
        {
            Press(chat);
            // Press itself steps four frames after the pointer goes down. They are subtracted, so
            // that the pause is measured from one press to the next.
            StepSeconds(pause - (4 * FrameSeconds));
            Press(chat);
        }

        // Takes a fixed number of frames, one while the pointer is down and three after it, and
        // PressTwice relies on that. Touch waits until a scripted click is completed, so its
        // length isn't fixed in this way.
        void Press(Node node)
        {
            Stage.Send(new InputEvent(InputKind.PointerDown, Position: ScriptedHand.PlaceOf(node)));
            Step();
            Stage.Send(new InputEvent(InputKind.PointerUp, Position: ScriptedHand.PlaceOf(node)));
            Step(3);
        }
    }

    /// <summary>
    /// A player who looks at a deck in a wide window still sees the whole field and can use the hand.
    /// </summary>
    [Fact]
    public void Decks_open_between_the_field_and_the_edge_of_the_window()
    {
        StartBattle();
        var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
        var last = field.Slots.GetLength(1) - 1;
        foreach (var (width, height) in new[] { (800, 600), (1600, 900) })
        {
            Stage.Size = new Vector2(width, height);
            StepSeconds(0.5f);
            // Estimates the right edge of the field by going half a cell beyond the centre of the
            // last column. Centres at 360 and 400, for example, give 1.5 * 400 - 0.5 * 360 = 420.
            // The maximum covers rows that have different widths on the screen.
            var edge = Enumerable.Range(0, field.Slots.GetLength(0)).Max(row => (1.5f * XOf(row, last)) - (0.5f * XOf(row, last - 1)));
            // This is the upper edge of the text with the counter. The opened deck must begin
            // above it, so that it doesn't cover the hand's area.
            var counter = Hud.GetText(TextRole.Counter)!.Text.Node.Rect!.WorldBox.Max.Y;
            foreach (var role in new[] { ButtonRole.OpponentNickname, ButtonRole.AllyNickname })
            {
                Touch(Hud.GetButton(role)!.Button.Node);
                var deck = Hud.GetContainer(ContainerRole.CardsLeft)!.Node;
                Assert.True(deck.IsActive);
                var box = deck.Rect!.WorldBox;
                Assert.InRange(box.Min.X, edge, width);
                Assert.InRange(box.Max.X, edge, width);
                Assert.InRange(box.Min.Y, counter, height);
                // The same button closes the deck again. This also gives the other player's deck,
                // which uses the same container, a clean start in the next turn of the loop.
                Touch(Hud.GetButton(role)!.Button.Node);
                Assert.False(deck.IsActive);
            }
        }

        float XOf(int row, int column) => camera.WorldToScreen(field.GetNormalViewPosition(row, column)).X;
    }

    /// <summary>
    /// In wide windows, the hud is beside the castles. The window may also change its shape during a battle.
    /// </summary>
    [Fact]
    public void No_part_of_the_hud_covers_a_castle_in_a_wide_window()
    {
        StartBattle();
        var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
        Stage.Size = new Vector2(562, 1000);
        StepSeconds(0.5f);
        // Keeps the places in a narrow window, to compare them after each change of the shape.
        var narrow = Places();
        foreach (var (width, height) in new[] { (900, 600), (1000, 800), (2560, 1080) })
        {
            Stage.Size = new Vector2(width, height);
            StepSeconds(0.5f);
            foreach (var castle in new[] { field.NexusTop, field.NexusBottom })
            {
                var foot = camera.WorldToScreen(castle.Node.WorldPosition);
                var half = 0.09f * height;
                // The area of a castle is estimated from its foot and the window's height. At a
                // height of 600, half is 54, so the box is 108 wide and 54 high and stands on the
                // foot.
                var area = new Box(new Vector2(foot.X - half, foot.Y), new Vector2(foot.X + half, foot.Y + half));
                Assert.DoesNotContain(Places(), box => box.Overlaps(area));
            }

            Stage.Size = new Vector2(562, 1000);
            StepSeconds(0.5f);
            // Back in the narrow window, the boxes must be exactly those from before. A layout
            // that moved its parts relative to their current places would drift a little with each
            // change.
            Assert.Equal(narrow, Places());
        }

        // Reads the current boxes at each call and lists them in a fixed order, so that two
        // results can be compared item by item.
        Box[] Places() =>
        [
            .. Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances.Select(static card => card.Rect!.WorldBox),
            .. new[] { ButtonRole.OpponentNickname, ButtonRole.AllyNickname, ButtonRole.Exit, ButtonRole.Chat }
                .Select(role => Hud.GetButton(role)!.Button.Node.Rect!.WorldBox),
            .. new[] { SliderRole.OpponentHp, SliderRole.PlayerHp }.Select(role => Hud.GetSlider(role)!.Node.Rect!.WorldBox),
            .. new[] { ContainerRole.OpponentHearts, ContainerRole.PlayerHearts }.Select(role => Hud.GetContainer(role)!.Node.Rect!.WorldBox),
            Hud.GetText(TextRole.TimerPrepare)!.Text.Node.Rect!.WorldBox,
            Hud.GetText(TextRole.Counter)!.Text.Node.Rect!.WorldBox,
        ];
    }

    /// <summary>
    /// In wide windows, the heads of units in the opponent's back row are as high as the opponent's plates. So the
    /// plates must be beside that row, and they must leave room for the buttons in the window's corner.
    /// </summary>
    [Theory]
    [InlineData(480, 400)]
    [InlineData(703, 600)]
    [InlineData(900, 600)]
    [InlineData(1800, 1200, 2f)]
    [InlineData(1000, 850)]
    [InlineData(1600, 900)]
    [InlineData(2560, 1080)]
    public void The_opponents_plates_are_beside_the_back_row_in_a_wide_window(int width, int height, float pixelsPerPoint = 1f)
    {
        StartBattle();
        Stage.PixelsPerPoint = pixelsPerPoint;
        Stage.Size = new Vector2(width, height);
        // Ten active bonuses make their row long, so the plates have to share the space under
        // difficult conditions. The items need no content for that, hence the empty callback.
        Hud.GetContainer(ContainerRole.ActiveBonuses)!.FillWithItems(Enumerable.Range(0, 10), static (_, _) => { });
        // The two sets cover a duel with visible bonuses and a battle of two against two with
        // hidden ones. Each set changes which plates are active.
        foreach (var states in new StateRole[][] { [StateRole.OneOnOne, StateRole.ShowActiveBonuses], [StateRole.TwoByTwo, StateRole.HideActiveBonuses] })
        {
            Array.ForEach(states, static state => Hud.SetState(state));
            StepSeconds(0.5f);
            var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
            // The highest row index is the opponent's back row. Its outer corners give the left
            // and right limits on the screen.
            var row = Enumerable.Range(0, field.Slots.GetLength(1)).Select(col => field.Slots[field.Slots.GetLength(0) - 1, col]).ToList();
            var start = camera.WorldToScreen(row[0].Node.WorldPosition + row[0].Corners.LeftBottom).X;
            var end = camera.WorldToScreen(row[^1].Node.WorldPosition + row[^1].Corners.RightBottom).X;
            var corner = Hud.GetButton(ButtonRole.Exit)!.Button.Node.Rect!.WorldBox.Min.X;
            var hearts = Hud.GetContainer(ContainerRole.OpponentHearts)!.Instances;
            Node[] plates =
            [
                Hud.GetText(TextRole.TimerPrepare)!.Text.Node.Parent!, Hud.GetButton(ButtonRole.OpponentTeammateNickname)!.Button.Node,
                .. Hud.GetContainer(ContainerRole.ActiveBonuses)!.Instances,
                Hud.GetButton(ButtonRole.OpponentNickname)!.Button.Node, Hud.GetSlider(SliderRole.OpponentHp)!.Node, .. hearts,
            ];
            // Plates that are hidden in the current state take no room, so they are left out.
            var boxes = plates.Where(static plate => plate.IsActive).Select(static plate => plate.Rect!.WorldBox).ToList();
            // A plate may be in one of two strips: between the window's left edge and the row, or
            // between the row and the Exit button. A plate that reaches across a limit fails both
            // conditions.
            Assert.All(boxes, box => Assert.True(
                (box.Min.X >= 0f && box.Max.X <= start) || (box.Min.X >= end && box.Max.X <= corner), $"{box} isn't beside {start} to {end}"));
            // A box overlaps itself, so exactly one match means that it overlaps none of the
            // others.
            Assert.All(boxes, box => Assert.Single(boxes, other => box.Overlaps(other, 1f)));

            // If a battle has more lives than usual, their hearts share the room of three.
            var smallest = 25f * MathF.Min(1f, 3f / hearts.Count);
            // With up to three hearts the limit is 25. With five hearts it is 25 * 3 / 5 = 15.
            Assert.All(hearts, heart => Assert.True(heart.Rect!.Size.X >= smallest, "The hearts are tiny"));
        }
    }

    /// <summary>
    /// In wide windows, the hand and the buttons are in the corners beside the field. Squarer windows have narrower
    /// cells, so that there is still enough room.
    /// </summary>
    [Theory]
    [InlineData(703, 600)]
    [InlineData(900, 600)]
    [InlineData(1000, 850)]
    [InlineData(1060, 900)]
    [InlineData(1600, 900)]
    [InlineData(2560, 1080)]
    public void The_hand_and_the_buttons_never_cover_the_field_in_a_wide_window(int width, int height)
    {
        StartBattle();
        Stage.Size = new Vector2(width, height);
        StepSeconds(0.5f);
        // A card on the field makes the button for the fight appear, and the two remaining cards
        // are enough to check the hand for overlaps.
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => CardsInHand == 2, "a card on the field");
        StepSeconds(0.5f);
        var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
        // Row 0 is the player's nearest row, so its outer corners limit the room for the hand on
        // the left and for the buttons on the right.
        var row = Enumerable.Range(0, field.Slots.GetLength(1)).Select(col => field.Slots[0, col]).ToList();
        var left = camera.WorldToScreen(row[0].Node.WorldPosition + row[0].Corners.LeftBottom);
        var right = camera.WorldToScreen(row[^1].Node.WorldPosition + row[^1].Corners.RightBottom);
        var hand = Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances.Select(static card => card.Rect!.WorldBox).ToList();
        Assert.All(hand, card => Assert.True(card.Min is { X: >= 0f, Y: >= 0f } && card.Max.X <= left.X, $"{card} is outside of 0 to {left}"));
        // Either card may be the left one, because the order in the container isn't what this test
        // is about.
        Assert.True(hand[0].Max.X <= hand[1].Min.X || hand[1].Max.X <= hand[0].Min.X, "The cards overlap");
        var fight = Hud.GetButton(ButtonRole.Fight)!.Button.Node.Rect!.WorldBox;
        Assert.InRange(fight.Min.X, right.X, width);
        Assert.InRange(fight.Max.X, right.X, width);
        var name = Hud.GetButton(ButtonRole.AllyNickname)!.Button.Node.Rect!.WorldBox;
        // The plate with the player's name must end before the button for the fight begins.
        Assert.InRange(name.Max.X, 0f, fight.Min.X);
    }

    /// <summary>Without a duration, the opponent's units appear at once.</summary>
    [Theory]
    [InlineData(0f, 0.12f)]
    [InlineData(0.2f, 0.22f)]
    public void The_cover_of_the_opponents_half_opens_in_time_for_the_units(float duration, float longest)
    {
        StartBattle();
        var cover = Battle.Get<BattlegroundView>().LockedArea;
        Assert.True(cover.IsShown);
        Streams.Raise(UiEvent.PlayOpponentFadeOut, duration);
        // The second value is the latest moment at which the cover may still be shown. An opening
        // of 0.2 seconds gets just 0.02 seconds of slack, and one without a duration must be over
        // within 0.12 seconds.
        StepSeconds(longest);
        Assert.False(cover.IsShown);
    }

    /// <summary>
    /// Uses a narrow and a wide window, because the distance between the rows on the screen, from
    /// which the limit is derived, differs between them.
    /// </summary>
    [Theory]
    [InlineData(562, 1000)]
    [InlineData(1600, 900)]
    public void Notices_dont_cover_the_field(int width, int height)
    {
        StartBattle();
        Stage.Size = new Vector2(width, height);
        StepSeconds(0.5f);
        Streams.Raise(UiEvent.ShowNotification, User.Storage.GetPhrase("battle_late_card"));
        StepSeconds(0.5f);
        var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
        var rows = field.Slots.GetLength(0);
        // The distance between the two farthest rows serves as a measure for the height of a unit.
        // With the rows at 600 and 560, for example, a notice must begin at 600 + 0.7 * 40 = 628
        // or higher.
        var (farthest, next) = (HeightOf(rows - 1), HeightOf(rows - 2));
        var notice = Stage.Root.GetInChildren<Notice>()!.Node;

        // The faces of the units in the farthest row stay visible.
        Assert.InRange(notice.Rect!.WorldBox.Min.Y, farthest + (0.7f * (farthest - next)), height);

        // A notice stays at its place, because there are other things above it.
        var before = notice.WorldPosition;
        StepSeconds(2f);
        Assert.Equal(before, notice.WorldPosition);

        float HeightOf(int row) => camera.WorldToScreen(field.GetNormalViewPosition(row, 0)).Y;
    }

    /// <summary>The player resizes the window while a card is in their hand, and then drops it on the field.</summary>
    [Theory]
    [InlineData(562, 1000, 1600, 900)]
    [InlineData(1600, 900, 562, 1000)]
    [InlineData(1600, 900, 1000, 850)]
    public void A_held_card_can_be_placed_after_the_window_has_changed_its_shape(int fromWidth, int fromHeight, int width, int height)
    {
        StartBattle();
        Stage.Size = new Vector2(fromWidth, fromHeight);
        StepSeconds(0.5f);
        var (field, camera, squad) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>(), Battle.Get<BattleManager>().Squad);
        var card = Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances[0].Get<ReferenceView>()!;
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: ScriptedHand.PlaceOf(card.GetButton(ButtonRole.Select)!.Button.Node)));
        Step(3);
        // The card is over the field in the old shape when the window changes, so the drag has
        // already begun.
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: camera.WorldToScreen(field.GetNormalViewPosition(1, 1))));
        Step(3);

        Stage.Size = new Vector2(width, height);
        Step(3);
        // The cell is computed after the resize and some frames, because the camera now shows it
        // at another place on the screen.
        var cell = camera.WorldToScreen(field.GetNormalViewPosition(2, 3));
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: cell));
        Step(3);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: cell));
        StepSeconds(1f);
        var unit = Assert.Single(squad);
        // Compares the unit's home with the cell that the unit itself names. A home that was
        // computed for the old shape would differ.
        Assert.Equal(field.GetNormalViewPosition(unit.Coords.Row, unit.Coords.Col), unit.View!.Home);
        Assert.Equal(2, CardsInHand);
        Assert.All(Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances, item =>
        {
            Assert.Equal(StateRole.Visible, item.Get<ReferenceView>()!.LastState);
            // The cards that stayed in the hand must also have followed the new shape, so none of
            // them may reach beyond the right edge.
            Assert.InRange(item.Rect!.WorldBox.Max.X, 0f, width);
        });
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The player places a card and is ready at once. The next card of the pile must not move into the hand any more.
    /// </summary>
    [Fact]
    public void No_card_stays_in_the_hand_if_the_player_is_ready_right_after_placing_one()
    {
        StartBattle();
        var (cards, squad) = (Battle.Get<PlayerManager>().ShopData.Cards, Battle.Get<BattleManager>().Squad);
        // A fourth card waits in the pile, so placing one makes the next card start towards the
        // hand. Its id is one above the highest, which keeps it unique.
        cards.Add(cards[0] with { UniqId = cards.Max(static card => card.UniqId) + 1 });
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => squad.Count == 1, "a card on the field");
        // The click follows as soon as the unit is in the squad, without a pause in which the next
        // card could settle in the hand.
        Click(Hud.GetButton(ButtonRole.Fight)!, ButtonRole.Fight);
        StepSeconds(3f);
        Assert.Equal(0, CardsInHand);

        Press(ScreenType.HudNew, ButtonRole.Cancel);
        StepSeconds(2f);
        // The list is read after the placement: four cards without the placed one are three, and
        // the hand must show them all again.
        Assert.Equal(cards.Count, CardsInHand);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The pile must fade together with the cards in both directions, and it has its own
    /// transparency, so it could be forgotten.
    /// </summary>
    [Theory]
    [InlineData(562, 1000)]
    [InlineData(1600, 900)]
    public void The_pile_never_stays_alone_when_the_hand_folds(int width, int height)
    {
        StartBattle();
        Stage.Size = new Vector2(width, height);
        var pile = Hud.GetInnerRef(InnerRefRole.Self)!.GetObject(ObjectRole.Decor)!;
        Streams.Raise(DebugEvent.UseBattleCard);
        Until(() => CardsInHand == 2, "a card on the field");
        StepSeconds(1f);
        Assert.Equal(1f, pile.Get<AlphaGroup>()!.Alpha);
        Press(ScreenType.HudNew, ButtonRole.Fight);
        Until(() => CardsInHand == 0, "the folded hand");
        // The pile gets 0.2 seconds after the last card has gone. Then it must have faded
        // completely, not just partly.
        StepSeconds(0.2f);
        Assert.Equal(0f, pile.Get<AlphaGroup>()!.Alpha);
        Press(ScreenType.HudNew, ButtonRole.Cancel);
        Until(() => CardsInHand == 2, "the hand");
        StepSeconds(0.2f);
        Assert.Equal(1f, pile.Get<AlphaGroup>()!.Alpha);
    }

    /// <summary>
    /// The player places the first of four cards, so that the fourth moves into the hand, and takes the first back.
    /// </summary>
    [Theory]
    [InlineData(562, 1000)]
    [InlineData(1600, 900)]
    public void A_card_that_returns_to_a_full_hand_pushes_the_newest_card_back_to_the_pile(int width, int height)
    {
        StartBattle();
        Stage.Size = new Vector2(width, height);
        var (cards, squad) = (Battle.Get<PlayerManager>().ShopData.Cards, Battle.Get<BattleManager>().Squad);
        // Remembers the three cards that are dealt at first. The same three must be in the hand at
        // the end.
        var first = ShownCards();
        var newest = cards[0] with { UniqId = cards.Max(static card => card.UniqId) + 1 };
        cards.Add(newest);
        Streams.Raise(DebugEvent.UseBattleCard);
        // Waits for both effects of the placement, because the unit can be on the field before the
        // next card has entered the hand.
        Until(() => squad.Count == 1 && ShownCards().Contains(newest), "the next card");
        StepSeconds(1f);

        var (field, camera) = (Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: camera.WorldToScreen(squad[0].View!.Home)));
        Step(3);
        var outside = new Vector2(width * 0.02f, camera.WorldToScreen(field.GetNormalViewPosition(0, 0)).Y * 0.5f);
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: outside));
        Step(3);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: outside));
        StepSeconds(1f);
        Assert.Empty(squad);
        // Compares sets, because the returned card may be at another position than before. If the
        // newest card had stayed, it would be in one set and not in the other.
        Assert.Equal(first.ToHashSet(), ShownCards().ToHashSet());
        Assert.Empty(Errors);

        List<ShopCard> ShownCards() =>
        [
            .. Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances
                .Select(static card => (ShopCard)card.Get<ReferenceView>()!.CustomData!),
        ];
    }

    /// <summary>
    /// The second press hits the card while it is leaving the hand, and is released when the card is gone.
    /// </summary>
    [Theory]
    [InlineData(0.1f)]
    [InlineData(1f)]
    public void The_details_of_a_card_stay_closed_if_the_player_presses_it_again_while_it_leaves_the_hand(float held)
    {
        StartBattle();
        var opened = new List<ScreenType>();
        // Collects the screens as they open. A window that opened and closed again during the
        // steps would be missed by a single look at the end.
        using var listening = Streams.Subscribe<ScreenOpeningInfo>(UiEvent.ScreenOpened, info => opened.Add(info.Screen));
        // The three pauses let the second press hit the card at different moments of its way out
        // of the hand.
        foreach (var pause in (float[])[0.2f, 0.24f, 0.28f])
        {
            var place = PlaceOf(Cards[0]);
            // A drag that ends where it begins is a short tap, which sends the card to the field.
            // The next drag presses the same place again and holds it.
            Drag(place, place);
            StepSeconds(pause);
            Drag(place, place, held);
            StepSeconds(2f);
        }

        Assert.DoesNotContain(ScreenType.BattleCardInfo, opened);
    }

    /// <summary>
    /// The first finger rests on the field and the second one on the card. The details belong to
    /// the second finger, so lifting the first must neither prevent nor close them.
    /// </summary>
    [Fact]
    public void The_details_of_a_card_close_when_its_finger_is_lifted_even_if_another_finger_was_first()
    {
        StartBattle();
        var (hand, place) = (new ScriptedHand(Stage), PlaceOf(Cards[0]));
        _ = hand.Press(PlaceOf(0, 0));
        Step();
        _ = hand.Press(place, pointer: 1);
        Step();
        _ = hand.Release(PlaceOf(0, 0));
        // A second is long enough for a long press. It passes after the first finger has been
        // lifted, so the second finger alone opens the details.
        StepSeconds(1f);
        Assert.True(ScreenType.BattleCardInfo.IsOpened());
        _ = hand.Release(place, pointer: 1);
        Step(2);
        Assert.False(ScreenType.BattleCardInfo.IsOpened());
    }

    /// <summary>
    /// The hand is full again when the player takes back a unit, so its newest card moves to the pile. The player drags
    /// this card to the field before it is there.
    /// </summary>
    [Fact]
    public void A_card_can_be_dragged_to_the_field_while_it_moves_back_to_the_pile()
    {
        StartBattle();
        AddCards(1);
        var squad = Battle.Get<BattleManager>().Squad;
        // The placed card makes room, so the fourth card moves into the hand. It is the one that
        // has to leave again later.
        PlaceCard(0, 0);
        var newest = Battle.Get<PlayerManager>().ShopData.Cards[^1];
        var place = PlaceOf(Cards.Find(card => card.CustomData!.Equals(newest))!);
        // The unit is dropped right on the place of the newest card. That place is kept, because
        // the card is taken from there one frame later.
        Drag(PlaceOf(squad[0]), place);
        Step();
        Drag(place, PlaceOf(1, 1), seconds: 0.3f);
        StepSeconds(1f);
        // The id proves that the dragged card was placed and not the returned one, and the
        // coordinates prove that it went where the player dropped it.
        Assert.Equal((newest.UniqId, new Coords(1, 1)), (Assert.Single(squad).UniqId, squad[0].Coords));
        PlaceCard(2, 2);
        Assert.Equal(2, squad.Count);
        // Two of the four cards are on the field, so two must be left. A card that was lost or
        // doubled on its way to the pile would change this number.
        Assert.Equal(2, CardsInHand);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// While a card flies between the pile and the hand, a separate image shows it. That image and
    /// the dragged card must not be visible together.
    /// </summary>
    [Fact]
    public void A_card_that_is_taken_while_it_flies_into_the_hand_is_visible_only_once()
    {
        StartBattle();
        AddCards(1);
        var flying = Hud.GetInnerRef(InnerRefRole.Self)!.GetImage(ImageRole.Background)!.Node;
        Drag(PlaceOf(Cards[0]), PlaceOf(0, 0));
        Until(() => flying.IsActive, "the next card");
        // Four frames bring the card on its way but not to its place, so the press catches it in
        // the air.
        Step(4);
        var next = Cards[^1];
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: PlaceOf(next)));
        Step();
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: PlaceOf(1, 1)));
        Step();
        Assert.False(flying.IsActive);
        StepSeconds(0.2f);
        // The flight would be over by now. Its end must not show the view in the hand, because the
        // player is still dragging the card.
        Assert.Equal(StateRole.Invisible, next.LastState);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: PlaceOf(1, 1)));
        StepSeconds(1f);
        Assert.Equal((2, 2), (Battle.Get<BattleManager>().Squad.Count, CardsInHand));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The player drops a card where it can't be placed, and takes it again before it has left that place.
    /// </summary>
    [Fact]
    public void A_dropped_card_that_is_taken_again_at_once_is_visible_only_once()
    {
        StartBattle();
        var (card, place) = (Cards[0], PlaceOf(Cards[0]));
        // The last row belongs to the opponent, so the card can't be placed there and has to
        // return.
        var opponents = PlaceOf(Battle.Get<BattlegroundView>().Slots.GetLength(0) - 1, 0);
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: place));
        Step();
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: opponents));
        Step();
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: opponents));
        // The second press is sent without a frame after the release, so the card has had no time
        // to fly back.
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: place));
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: opponents));
        StepSeconds(0.3f);
        // After 0.3 seconds the return would have ended and made the card visible in the hand. The
        // new drag must have cancelled it.
        Assert.Equal(StateRole.Invisible, card.LastState);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: opponents));
        StepSeconds(0.3f);
        Assert.Equal(StateRole.Visible, card.LastState);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The time is up while a tapped card flies to the field, or the player is ready while they hold a card.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_card_that_hasnt_reached_the_field_when_the_hand_folds_is_visible_only_once(bool isTimeUp)
    {
        StartBattle();
        PlaceCard(0, 0);
        var (card, hand) = (Cards[^1], Hud.GetInnerRef(InnerRefRole.Self)!);
        // The card can be drawn in three ways: by its view in the hand, by the image that flies to
        // the pile, and by the image that is dragged. The loop below expects the flying one alone.
        var flying = hand.GetImage(ImageRole.Background)!.Node;
        var dragged = hand.GetInnerRef(InnerRefRole.MovableCard)!.GetImage(ImageRole.Avatar)!.Node;
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: PlaceOf(card)));
        Step();
        if (isTimeUp)
        {
            Stage.Send(new InputEvent(InputKind.PointerUp, Position: PlaceOf(card)));
            Step(3);
            // The event is handed to the main loop and runs there while the frames are stepped.
            // This way, the hand folds as part of a frame and not between two of them.
            Stage.Loop.Main.Post(static () => Streams.Raise(DebugEvent.WindRound));
        }
        else
        {
            Stage.Send(new InputEvent(InputKind.PointerMove, Position: PlaceOf(Battle.Get<BattlegroundView>().Slots.GetLength(0) - 1, 0)));
            Step(3);
            Stage.Loop.Main.Post(static () => Hud.GetButton(ButtonRole.Fight)!.Button.Click());
        }

        // The newest card is the first that flies to the pile.
        Until(() => flying.IsActive, "the flight to the pile");
        // Checks each frame until the hand has dropped the view, because a doubled card might be
        // visible for a single frame.
        while (Cards.Contains(card))
        {
            Assert.Equal((true, StateRole.Invisible, false), (flying.IsActive, card.LastState, dragged.IsActive));
            Step();
        }

        Assert.Empty(Errors);
    }

    /// <summary>A bot that places cards for the player doesn't wait for the hand.</summary>
    [Fact]
    public void A_card_that_is_placed_before_it_has_been_dealt_doesnt_appear_in_the_hand()
    {
        StartBattle();
        Streams.Raise(DebugEvent.UseBattleCard);
        StepSeconds(1f);
        Press(ScreenType.HudNew, ButtonRole.Fight);
        StepSeconds(2f);
        Press(ScreenType.HudNew, ButtonRole.Cancel);
        // The cards are dealt one after another, and right after cancelling there is just the
        // first of the two. The test needs this moment, in which the last card is still in the
        // pile.
        Assert.Equal(1, CardsInHand);
        var last = Battle.Get<PlayerManager>().ShopData.Cards[^1];
        // Raises the purchase of the card directly, without touching the hand, for a card that has
        // no view there yet.
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(User.Storage.Cards[last.CardId], last) { Coords = new Coords(1, 1) });
        StepSeconds(1f);
        // Of the three cards, two are on the field and one is in the hand. If the placed card were
        // still dealt, there would be two in the hand.
        Assert.Equal((2, 1), (Battle.Get<BattleManager>().Squad.Count, CardsInHand));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The hand begins to close the gap when a card leaves, and has to open it again when the card
    /// returns in the middle of this movement.
    /// </summary>
    [Fact]
    public void The_other_cards_dont_jump_if_a_card_returns_while_it_leaves_the_hand()
    {
        StartBattle();
        var (oldest, newest) = (Cards[0], Cards[^1]);
        Drag(PlaceOf(newest), PlaceOf(0, 0));
        // The oldest card is the reference. Its place is taken while the hand is already moving,
        // and Walk updates it with each frame.
        var at = oldest.Node.WorldPosition.X;
        var (unit, outside) = (PlaceOf(0, 0), new Vector2(Stage.Size.X * 0.02f, PlaceOf(0, 0).Y * 0.5f));
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: unit));
        Walk(1);
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: outside));
        Walk(1);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: outside));
        Walk(60);
        Assert.Empty(Battle.Get<BattleManager>().Squad);
        Assert.Equal(3, CardsInHand);

        void Walk(int frames)
        {
            for (; frames > 0; frames--)
            {
                Step();
                var now = oldest.Node.WorldPosition.X;
                // Half of a card's width per frame is the limit between a movement and a jump. The
                // comparison is with the previous frame, so a long way in small steps is allowed.
                Assert.True(MathF.Abs(now - at) < oldest.Rect.Size.X / 2f, $"A card moved from {at} to {now} in one frame");
                at = now;
            }
        }
    }

    /// <summary>
    /// The list of cards changes while the hand still shows the old ones. The hud must notice this
    /// when it is enabled and not keep the outdated view.
    /// </summary>
    [Fact]
    public void A_hand_with_a_card_that_the_player_no_longer_has_is_dealt_anew()
    {
        StartBattle();
        var cards = Battle.Get<PlayerManager>().ShopData.Cards;
        // The new id makes this a different card for the game, although it looks the same. The
        // number of cards stays three, so comparing the counts wouldn't reveal the change.
        cards[0] = cards[0] with { UniqId = cards.Max(static card => card.UniqId) + 1 };
        Streams.Raise(UiEvent.EnableHud);
        StepSeconds(1f);
        Assert.Equal(cards.ToHashSet(), Cards.ConvertAll(static card => (ShopCard)card.CustomData!).ToHashSet());
        Assert.Empty(Errors);
    }

    /// <summary>The player leaves while a card flies to the field, and other cards are waiting in the pile.</summary>
    [Fact]
    public void A_battle_can_end_while_a_card_is_in_the_air()
    {
        StartBattle();
        AddCards(2);
        Streams.Raise(DebugEvent.UseBattleCard);
        // After three frames the card is still flying. Closing the hud now leaves the flight
        // without its window.
        Step(3);
        ScreenType.HudNew.Close();
        // Gives anything that is still running a second to finish. An error that it causes then
        // would be in the list.
        StepSeconds(1f);
        Assert.Empty(Errors);
    }

    /// <summary>The card must not fly to its old place in the hand and disappear there.</summary>
    [Fact]
    public void A_card_that_was_moved_to_the_pile_during_a_drag_flies_there_if_it_cant_be_placed()
    {
        StartBattle();
        AddCards(1);
        PlaceCard(0, 0);
        var newest = Battle.Get<PlayerManager>().ShopData.Cards[^1];
        var place = PlaceOf(Cards.Find(card => card.CustomData!.Equals(newest))!);
        var hand = Hud.GetInnerRef(InnerRefRole.Self)!;
        var flying = hand.GetImage(ImageRole.Background)!.Node;
        Drag(PlaceOf(Battle.Get<BattleManager>().Squad[0]), place);
        Assert.True(flying.IsActive);
        var opponents = PlaceOf(Battle.Get<BattlegroundView>().Slots.GetLength(0) - 1, 0);
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: place));
        Step();
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: opponents));
        Step();
        Assert.False(flying.IsActive, "The card is visible twice");
        // By now the card's way to the pile would be over, so the pile has become the place to
        // which it must return.
        StepSeconds(0.3f);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: opponents));
        Step(2);
        var dragged = hand.GetInnerRef(InnerRefRole.MovableCard)!;
        // Keeps the box from the last frame in which the dragged card was visible. It is read
        // before each step, because the card is gone after the last one.
        var last = default(Box);
        while (dragged.GetImage(ImageRole.Avatar)!.Node.IsActive)
        {
            last = dragged.Rect.WorldBox;
            Step();
        }

        var pile = hand.GetObject(ObjectRole.Decor)!.Rect!.WorldBox;
        Assert.True(pile.Contains(last.Center), $"The card disappears at {last}, but the pile is at {pile}");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Units return faster than the hand can finish moving, so several cards come in and get pushed
    /// out at the same time. The pauses try two speeds.
    /// </summary>
    [Theory]
    [InlineData(0.02f)]
    [InlineData(0.08f)]
    public void The_hand_is_full_after_a_player_has_taken_back_several_units_quickly(float pause)
    {
        StartBattle();
        AddCards(3);
        var (cards, squad) = (Battle.Get<PlayerManager>().ShopData.Cards, Battle.Get<BattleManager>().Squad);
        // The number of units grows with each turn: one, two and three are placed with a pause,
        // and one more follows without it. The hand isn't reset in between, so mistakes would add
        // up.
        for (var placed = 1; placed <= 3; placed++)
        {
            for (var col = 0; col < placed; col++)
            {
                PlaceCard(0, col);
            }

            // The last card is still leaving the hand when the first unit returns.
            Drag(PlaceOf(Cards[0]), PlaceOf(1, 0));
            // Takes back the unit that has been on the field longest, until none is left.
            while (squad.Count > 0)
            {
                StepSeconds(pause);
                Drag(PlaceOf(squad[0]), new Vector2(Stage.Size.X * 0.02f, PlaceOf(0, 0).Y * 0.5f));
            }

            StepSeconds(2f);
            Assert.Equal(6, cards.Count);
            // Six cards are split into three in the hand and three in the pile, as the text \"+3\"
            // says. Counting distinct cards reveals a card that is shown twice in place of
            // another.
            Assert.Equal(3, Cards.Select(static card => card.CustomData).Distinct().Count());
            Assert.Equal("+3", Hud.GetInnerRef(InnerRefRole.Self)!.GetText(TextRole.Count)!.Text.Text);
            Assert.All(Cards, static card => Assert.Equal((true, StateRole.Visible), (card.Node.IsActive, card.LastState)));
        }

        Assert.Empty(Errors);
    }

    /// <summary>
    /// When the window loses the focus, a dragged card returns to the hand. A card that was only pressed isn't placed
    /// either.
    /// </summary>
    [Theory, InlineData(true), InlineData(false)]
    public void A_card_that_is_held_when_the_window_loses_the_focus_isnt_placed(bool isDragging)
    {
        StartBattle();
        var squad = Battle.Get<BattleManager>().Squad;
        var card = Hud.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances[0].Get<ReferenceView>()!;
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: ScriptedHand.PlaceOf(card.GetButton(ButtonRole.Select)!.Button.Node)));
        Step(3);
        if (isDragging)
        {
            var cell = Battle.Get<Camera>().WorldToScreen(Battle.Get<BattlegroundView>().GetNormalViewPosition(1, 1));
            Stage.Send(new InputEvent(InputKind.PointerMove, Position: cell));
            Step(3);
            // While the card is held over a cell, its unit is already in the squad. Losing the
            // focus must therefore remove it again, and not just skip the placement.
            Assert.Single(squad);
        }

        // No release follows, since the window no longer receives one. The hud must end the press
        // or the drag because of this message alone.
        Stage.Send(new InputEvent(InputKind.FocusLost));
        StepSeconds(2f);
        Assert.Empty(squad);
        Assert.Equal((3, StateRole.Visible), (CardsInHand, card.LastState));
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The text depends on two things, the result and whether the round used up its time. The case
    /// without a phrase expects an empty text.
    /// </summary>
    [Theory]
    [InlineData(FightResultType.Defeat, false, null)]
    [InlineData(FightResultType.Defeat, true, "Round_time")]
    [InlineData(FightResultType.Nobody, true, "Round_time_draw")]
    public void A_player_who_hasnt_won_a_round_is_told_if_the_time_was_up(FightResultType result, bool isTimeUp, string? phrase)
    {
        StartBattle();
        // Sets the length of a round and keeps it. A round of 2400 frames has used all its time,
        // and one of 1200 frames ended early.
        var frames = Battle.Get<SharedState>().TotalFightFrames = 2400;
        Battle.Get<Teams>().Self.Send(PlayerEndRoundData.Create(
            result, isTimeUp ? frames : frames / 2, [WinnerType.Red], []));
        Assert.Equal(phrase == null ? "" : User.Storage.GetPhrase(phrase), WaitFor(ScreenType.RoundPopup).GetText(TextRole.Info)!.Text.Text);
    }

    /// <summary>
    /// A dissolve that started with a banner would show a second picture of the units while they
    /// move on. So opening and closing banners must leave the number of dissolves unchanged.
    /// </summary>
    [Fact]
    public void Banners_dont_double_moving_units()
    {
        StartBattle();
        var dissolves = Stage.Dissolve.Count;
        ScreenType.RoundPopup.Open(RoundWindowContext.NewRound(1, 1f));
        ScreenType.RoundPopup.Close();
        ScreenType.YourTurn.Open();
        ScreenType.YourTurn.Close();
        Assert.Equal(dissolves, Stage.Dissolve.Count);
    }

    /// <summary>
    /// All windows close when the battle is over, while the castle is still falling and the winners are cheering.
    /// </summary>
    [Fact]
    public void After_the_last_round_only_its_banner_fades_and_nothing_on_the_field_is_doubled()
    {
        StartBattle();
        // This is the opponent's last life, so winning the round ends the battle.
        Battle.Get<PlayerManager>().OpponentLifes.Value = 1;
        Streams.Raise(DebugEvent.WindRound);
        var banner = WaitFor(ScreenType.RoundPopup);
        var (look, dissolves) = (banner.GetText(TextRole.Info)!.Text.Node.GetInParents<AlphaGroup>()!, Stage.Dissolve.Count);
        Until(static () => !ScreenType.RoundPopup.IsOpened(), "the end of the battle");
        // The windows already count as closed, while the banner's node stays active to fade out.
        Assert.False(ScreenType.HudNew.IsOpened());
        Assert.True(banner.Node.IsActive);
        Assert.InRange(look.Alpha, 0.7f, 1f);
        // The fading banner must not catch touches, so nothing may be found in the middle of the
        // screen.
        Assert.Null(Stage.Pointers.Top(Stage.Size / 2f));
        StepSeconds(0.2f);
        // The fade is sampled three times: nearly opaque at the start, clearly fainter after 0.2
        // seconds, and gone after 0.45 seconds.
        Assert.InRange(look.Alpha, 0.01f, 0.6f);
        StepSeconds(0.25f);
        Assert.False(banner.Node.IsActive);
        Assert.Equal(dissolves, Stage.Dissolve.Count);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Reopens the same window during its fade. If the old fade went on, it would make the new
    /// banner transparent or hide it.
    /// </summary>
    [Fact]
    public void A_rounds_banner_is_visible_even_if_the_previous_one_was_still_fading()
    {
        StartBattle();
        // With nine seconds, the banner can't close by itself during the test.
        ScreenType.RoundPopup.Open(RoundWindowContext.NewRound(1, 9f));
        StepSeconds(0.5f);
        ScreenType.RoundPopup.Close();
        StepSeconds(0.05f);
        ScreenType.RoundPopup.Open(RoundWindowContext.NewRound(2, 9f));
        StepSeconds(0.5f);
        Assert.Equal(1f, Window.GetWindow(ScreenType.RoundPopup)!.GetText(TextRole.Info)!.Text.Node.GetInParents<AlphaGroup>()!.Alpha);
    }

    /// <summary>
    /// The hint on how to place a card isn't shown in later leagues, because it could hide mobs there.
    /// </summary>
    [Theory, InlineData(0, true), InlineData(1, false)]
    public void Only_new_players_see_how_to_place_a_card_and_the_hint_blocks_no_touches(int league, bool isTold)
    {
        StartBattle(league);
        // The parent of the text is checked, because it holds the whole hint.
        var hint = Hud.GetText(TextRole.Info)!.Text.Node.Parent!;
        Assert.Equal(isTold, hint.IsActive);
        Assert.Null(Stage.Pointers.Top(ScriptedHand.PlaceOf(hint)));
    }

    /// <summary>
    /// Starts a duel and returns when three cards are in the hand and have had a second to settle.
    /// The settings must be made before the event that starts the battle. The league is an index
    /// into the sorted leagues and decides, for example, whether the hint for new players appears.
    /// </summary>
    private void StartBattle(int league = 0)
    {
        Tweaks.Instance.InfinitePreparation = true;
        StartAtHome();
        User.RatingMax.Value = User.Storage.SortedLeagues[league].GetRatingToAchieve();
        PrepareHand(3);
        var delay = User.Storage.GameSettings.BotFightUndoDelay.Data;
        (delay.Min, delay.Max) = (Long, Long + 1);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        // The window is checked first, because the number of cards can't be read before the hud
        // exists.
        Until(() => ScreenType.HudNew.IsOpened() && CardsInHand == 3, "the hand");
        StepSeconds(1f);
    }

    /// <summary>Adds cards to the pile beside the hand.</summary>
    private void AddCards(int count)
    {
        var cards = Battle.Get<PlayerManager>().ShopData.Cards;
        for (; count > 0; count--)
        {
            // The highest id is searched anew for each card, so that the copies differ from each
            // other too: after 1, 2 and 3 come 4 and 5. There must be at least one card to copy.
            cards.Add(cards[0] with { UniqId = cards.Max(static card => card.UniqId) + 1 });
        }
    }

    /// <summary>
    /// Places the first card of the hand and waits a second, so that the unit has landed and the
    /// hand has closed the gap or been refilled.
    /// </summary>
    private void PlaceCard(int row, int col)
    {
        Drag(PlaceOf(Cards[0]), PlaceOf(row, col));
        StepSeconds(1f);
    }

    /// <summary>Presses the pointer at one place and releases it at another.</summary>
    private void Drag(Vector2 from, Vector2 to, float seconds = 0.03f)
    {
        Stage.Send(new InputEvent(InputKind.PointerDown, Position: from));
        Step();
        Stage.Send(new InputEvent(InputKind.PointerMove, Position: to));
        // This is the time for which the pointer stays at its target before the release. If both
        // places are the same, the drag is a tap or, with a longer time, a long press.
        StepSeconds(seconds);
        Stage.Send(new InputEvent(InputKind.PointerUp, Position: to));
        Step(2);
    }

    /// <summary>
    /// Aims at the card's Select button, which is the part that takes the press.
    /// </summary>
    private static Vector2 PlaceOf(ReferenceView card) => ScriptedHand.PlaceOf(card.GetButton(ButtonRole.Select)!.Button.Node);

    /// <summary>
    /// Uses the unit's home, the place where it belongs on the field, and not where its view may be
    /// at the moment.
    /// </summary>
    private Vector2 PlaceOf(SquadUnit unit) => Battle.Get<Camera>().WorldToScreen(unit.View!.Home);

    /// <summary>
    /// Must be called again after the window has changed its size, because the result holds for the
    /// current camera.
    /// </summary>
    private Vector2 PlaceOf(int row, int col) =>
        Battle.Get<Camera>().WorldToScreen(Battle.Get<BattlegroundView>().GetNormalViewPosition(row, col));

    /// <summary>
    /// Makes a complete click and waits for its end. Three more frames let the hud react before the
    /// caller checks it.
    /// </summary>
    private void Touch(Node node)
    {
        var click = new ScriptedHand(Stage).Click(node);
        Until(() => click.IsCompleted, "a touch");
        Step(3);
    }
}
