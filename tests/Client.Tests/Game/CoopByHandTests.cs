/*
 * Drives whole co-op battles through the visible windows, with clicks, drags and button presses,
 * and checks what the player sees. Most tests call StartAtHome and StartFight, then wait with
 * CanPlace or IsTeammatesTurn for the moment they need. PlayTurn and Point act in the player's and
 * the partner's turn, while PlayUntilPartnersCardFlies stops just as the partner's card has left
 * the hand. Battle, Own and Cards look up the current scene at each use, so they are only
 * meaningful while a battle is loaded.
 */
using System.Globalization;
using System.Numerics;
using Kesh.Client.App.Scenes;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game;

/// <summary>Plays co-op battles as a player does, by touching what the windows show. The partner is a bot.</summary>
public sealed class CoopByHandTests : GameFixture
{
    private readonly List<IDisposable> _subscriptions = [];

    /// <summary>
    /// Looked up anew at each use because the level belongs to the battle's scene. Outside a battle
    /// there may be none, and the access would fail.
    /// </summary>
    private Client.Foundation.Container.Level Battle => Stage.Root.GetInChildren<SceneLevel>()!.Level!;

    /// <summary>
    /// May be null while the player has no state. The checks use patterns such as { IsPicked: false
    /// }, which don't match null, so a missing state counts neither as the player's turn nor as its
    /// end.
    /// </summary>
    private SharedPlayerStateInfo? Own => Battle.Get<SharedState>().GetState(User.Id.Value);

    private List<Node> Cards =>
        Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances;

    /// <summary>
    /// Tweaks.Instance is shared beyond this test, so the forced fight button is switched off here.
    /// Otherwise tests that run later would see it too.
    /// </summary>
    public override void Dispose()
    {
        _subscriptions.ForEach(static subscription => subscription.Dispose());
        Tweaks.Instance.ForceShowFightButton = false;
        base.Dispose();
    }

    [Fact]
    public void A_coop_battle_can_be_played_with_its_buttons()
    {
        StartAtHome();
        StartFight();
        // Remembers that the cell was shown once, so that Point, which uses up a ping, isn't
        // repeated in later turns of the partner.
        var pointed = false;
        while (!ScreenType.FightFinish.IsOpened())
        {
            // The partner's turn ends this wait only until the player has pointed. After that it
            // would be true at once with nothing to do, and the loop would spin without letting
            // the game go on.
            Until(() => ScreenType.FightFinish.IsOpened() || CanPlace() || (!pointed && IsTeammatesTurn()), "a turn or the end");
            if (CanPlace())
            {
                PlayTurn();
            }
            else if (!pointed && IsTeammatesTurn())
            {
                pointed = true;
                Point();
            }
        }

        // Fails if the battle ended without a turn of the partner in which the player could point.
        Assert.True(pointed);
        Press(ScreenType.FightFinish, ButtonRole.Ok);
        // The rewards window doesn't have to appear, so the wait accepts both ways on, and the
        // button is pressed only if the window is there.
        Until(() => ScreenType.FightRewardsCoop.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Base, "the rewards or home");
        if (ScreenType.FightRewardsCoop.IsOpened())
        {
            Press(ScreenType.FightRewardsCoop, ButtonRole.Continue);
        }

        WaitFor(ScreenType.Home);
        Assert.Equal((AppPhase.Base, 1), (Project.AppContext.AppPhase.Value, User.FightsCount.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_player_who_leaves_a_coop_battle_loses_it_and_comes_home()
    {
        StartAtHome();
        StartFight();
        Until(CanPlace, "the turn");
        PlaceOnCellOfPartner();
        Press(ScreenType.HudNew, ButtonRole.Exit);
        Press(ScreenType.FightEscape, ButtonRole.Ok);
        var result = WaitFor(ScreenType.FightFinish);
        Assert.Equal(User.Storage.GetPhrase("Finish_left"), result.GetText(TextRole.Title)!.Value);
        var winRate = result.GetInnerRef(InnerRefRole.PlatePlayerCoop)!.GetInnerRef(InnerRefRole.Top)!.GetText(TextRole.PlayerWinRate)!;
        // The only battle so far is lost, so the win rate is 0%. The second value makes sure that
        // the text is visible too.
        Assert.Equal(("0%", true), (winRate.Value, winRate.Text.Node.IsActive));
        Press(ScreenType.FightFinish, ButtonRole.Ok);
        Until(() => ScreenType.FightRewardsCoop.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Base, "the rewards or home");
        if (ScreenType.FightRewardsCoop.IsOpened())
        {
            Press(ScreenType.FightRewardsCoop, ButtonRole.Continue);
        }

        WaitFor(ScreenType.Home);
        Assert.Equal((1, 1), (User.FightsCount.Value, User.DefeatStreak.Value));
        Assert.Empty(Errors);
    }

    /// <summary>The other players have to wait until the player has left the room and a bot takes over.</summary>
    [Fact]
    public void A_player_who_gives_up_a_coop_battle_leaves_its_room_at_once()
    {
        StartAtHome();
        StartFight();
        Until(CanPlace, "the turn");
        // Shows that the game really is in an online room. Without this, the last check could pass
        // although no room was ever left.
        Assert.True(Battle.Get<BattleContext>().Rooms is { InRoom: true, OfflineMode: false });
        Press(ScreenType.HudNew, ButtonRole.Exit);
        Press(ScreenType.FightEscape, ButtonRole.Ok);
        WaitFor(ScreenType.FightFinish);
        // Checked while the result window is still open, before its button is pressed: leaving
        // must not wait for the player to go home.
        Assert.False(Battle.Get<BattleContext>().Rooms.InRoom);
    }

    /// <summary>
    /// The battle ends while the partner's card is flying to its cell, so there is no field on which it could land.
    /// </summary>
    [Fact]
    public void A_coop_battle_can_end_while_the_partners_card_is_in_the_air()
    {
        PlayUntilPartnersCardFlies();
        // Raised while the card is in the air, so the animation loses its battle. An error from it
        // would show up in the log checked below.
        Streams.Raise(UiEvent.FightModeReturnToBase);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    /// <summary>The partner has ended their turn right after placing a card. The others return to the pile.</summary>
    [Fact]
    public void A_card_that_flies_to_the_field_when_the_partners_turn_ends_doesnt_return_to_the_pile_too()
    {
        PlayUntilPartnersCardFlies();
        var hand = Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Teammate)!;
        // The container still counts the flying card, so it is subtracted. With 3 cards, 2 return
        // in 0.4 seconds, and 0.3 to 0.5 is accepted. If the flying card returned too, it would
        // take 0.6 and fail.
        var others = hand.GetContainer(ContainerRole.Cards)!.Instances.Count - 1;
        // IsPicked is left at false, which ends the partner's turn.
        Streams.RaiseLocal(NetGlobalEvent.PlayerPicked, new PlayerPickedData { PlayerId = Battle.Get<Teams>().Teammate!.PlayerId });
        var seconds = 0f;
        for (var frame = 0; frame * FrameSeconds < 2f; frame++)
        {
            Step();
            // Adds up only the frames in which the background of the partner's hand is active,
            // which measures how long the cards take to return.
            seconds += hand.GetImage(ImageRole.Background)!.Node.IsActive ? FrameSeconds : 0f;
        }

        // A card takes 0.2 seconds to the pile.
        Assert.InRange(seconds, (others * 0.2f) - 0.1f, (others * 0.2f) + 0.1f);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// In small wide windows, there is little room for the hands beside the field and the partner's name.
    /// </summary>
    [Fact]
    public void The_cards_of_both_partners_are_whole_and_beside_the_field_in_wide_windows()
    {
        StartAtHome();
        StartFight();
        Until(IsTeammatesTurn, "the partner's turn");
        var (hud, field, camera) = (Window.GetWindow(ScreenType.HudNew)!, Battle.Get<BattlegroundView>(), Battle.Get<Camera>());
        var partner = hud.GetInnerRef(InnerRefRole.Teammate)!.GetContainer(ContainerRole.Cards)!;
        // Waits for more than one card, so that the boxes checked below are those of a real hand.
        Until(() => partner.Instances.Count > 1, "the partner's cards");
        foreach (var (width, height) in new[] { (703, 600), (900, 600), (1000, 800), (1000, 850), (1600, 900) })
        {
            Stage.Size = new Vector2(width, height);
            // Gives the windows time to arrange themselves for the new size before anything is
            // measured.
            Step(2);
            // The partner's hand is only of interest during their turn, so this fails clearly if
            // the turn has ended while the sizes were tried.
            Assert.True(IsTeammatesTurn());
            // The left edge of the field on the screen, taken from a corner of its first slot.
            // Cards of both hands have to end to the left of it.
            var edge = camera.WorldToScreen(field.Slots[0, 0].Node.WorldPosition + field.Slots[0, 0].Corners.LeftBottom);
            var cards = partner.Instances.Concat(Cards).Select(static card => card.Rect!.WorldBox).ToList();
            // Assert.All passes on an empty list, so this rules out that no card was checked.
            Assert.NotEmpty(cards);
            Assert.All(cards, card => Assert.True(
                card.Min is { X: >= 0f, Y: >= 0f } && card.Max.X <= edge.X, $"{width} × {height}: {card} isn't between 0 and {edge.X}"));
            var name = hud.GetButton(ButtonRole.AllyTeammateNickname)!.Button.Node.Rect!.WorldBox;
            // The name has to begin right of the rightmost card and no later than the middle of
            // the window, which is 800 at a width of 1600.
            Assert.InRange(name.Min.X, cards.Max(static card => card.Max.X), width / 2f);
        }

        Assert.Empty(Errors);
    }

    /// <summary>If the player does nothing, their turn ends when the clock reaches 0.</summary>
    [Fact]
    public void The_clock_shows_how_long_the_players_turn_still_lasts()
    {
        StartAtHome();
        // Set before the fight starts, so that the first round already uses it and the clock has a
        // known length.
        User.Storage.GameSettings.TeamModeRounds[0].PreparationTimer = 20f;
        StartFight();
        Until(CanPlace, "the turn");
        StepSeconds(2f);
        var clock = Window.GetWindow(ScreenType.HudNew)!.GetText(TextRole.TimerPrepare)!;
        var shown = int.Parse(clock.Value, CultureInfo.InvariantCulture);
        Assert.True(shown > 10, clock.Value);
        // Goes on until 2 seconds should be left. If the clock shows 17, this steps 15 seconds,
        // and the clock must then read "2" while the turn still runs.
        StepSeconds(shown - 2f);
        Assert.True(Own is { IsPicked: true });
        Assert.Equal("2", clock.Value);
        // One second more than the clock has left, so the turn has surely ended by itself.
        StepSeconds(3f);
        Assert.True(Own is { IsPicked: false });
    }

    /// <summary>The player's turn comes first in one of the two rounds and second in the other.</summary>
    [Fact]
    public void A_developer_can_end_every_turn_without_placing_a_card()
    {
        var signs = new List<string>();
        Tweaks.Instance.ForceShowFightButton = true;
        StartAtHome();
        StartFight();
        for (var round = 0; round < 2; round++)
        {
            // The round's index is part of the condition, so the second pass can't start in the
            // round that the first pass has just played.
            Until(() => CanPlace() && Battle.Get<SharedState>().RoundIndex == round, "the turn");
            Assert.True(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Fight)!.Button.Node.IsActive);
            Press(ScreenType.HudNew, ButtonRole.Fight);
            Until(() => Own is { IsPicked: false }, "the end of the turn");
            StepSeconds(0.2f);
            // True only in the round in which the player comes first, because then the partner's
            // turn follows. When the player comes second, the round's turns are over. So exactly
            // one sign is collected.
            if (IsTeammatesTurn())
            {
                signs.Add(Window.GetWindow(ScreenType.HudNew)!.GetText(TextRole.Content)!.Value);
            }
        }

        Assert.Equal(User.Storage.GetPhrase("HUDnew_tmp_13"), Assert.Single(signs));
    }

    /// <summary>The partner's emojis appear on the same side of the window as the partner's name.</summary>
    [Fact]
    public void The_partners_emojis_appear_on_the_right_in_every_shape_of_the_window()
    {
        StartAtHome();
        StartFight();
        Until(CanPlace, "the turn");
        var face = Window.GetWindow(ScreenType.HudNew)!.GetContainer(ContainerRole.TeammateSmiles)!.Node.Rect!;
        // A wide and a tall window. The emojis must begin in the right half: from 800 to 1600 in
        // the first, from 375 to 750 in the second.
        foreach (var size in (Vector2[])[new(1600f, 900f), new(750f, 1334f)])
        {
            Stage.Size = size;
            Step(2);
            Assert.InRange(face.WorldBox.Min.X, size.X / 2f, size.X);
        }
    }

    /// <summary>
    /// The partner and the player take the same cell at the same moment. The player's unit must slide to another one.
    /// </summary>
    private void PlaceOnCellOfPartner()
    {
        var (squad, cell) = (Battle.Get<BattleManager>().Squad, new Coords(0, 2));
        var partner = Battle.Get<SharedState>().GetState(Battle.Get<Teams>().Teammate)!;
        var (its, own) = (partner.ShopCards[0], Own!.ShopCards[0]);
        // Plays the partner's part by raising the message that reports their unit on the cell,
        // without waiting for the bot to choose it.
        Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(partner.PlayerId, 0,
        [
            new SquadUnitInfo { UniqId = its.UniqId, CardUnitId = its.CardId, LevelIndex = its.LevelIndex, OwnerId = partner.PlayerId, Coords = cell },
        ]));
        // Buys the player's first card for the same cell, straight after the partner's message and
        // with no step between them, so that both units claim it.
        Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(Battle.Get<Content.Storage>().Cards[own.CardId], own) { Coords = cell });
        var unit = squad.Find(unit => unit.UniqId == own.UniqId)!;
        // The unit must first stand on the contested cell. Otherwise the move awaited below would
        // not come from the conflict.
        Assert.Equal(cell, unit.Coords);
        Until(() => unit.Coords != cell, "another cell");
        StepSeconds(1);
        // After a second for the slide, the drawn unit has to stand where the squad's data says it
        // does.
        Assert.Equal(unit.Coords, Battle.Get<BattlegroundView>().GetCoords(unit.View!.Node.LocalPosition));
        // As many different cells as units means that no two units share one.
        Assert.Equal(squad.Count, squad.DistinctBy(static unit => unit.Coords).Count());
    }

    private void PlayUntilPartnersCardFlies()
    {
        StartAtHome();
        StartFight();
        var flies = false;
        // The controller belongs to the battle, so it can only be subscribed to once StartFight
        // has led there.
        Battle.Get<SquadTeammateController>().Added += _ => flies = true;
        Until(() => flies, "the partner's card");
        // A few frames take the card off the hand but not yet to its cell, which is the state that
        // the calling tests need.
        Step(3);
    }

    private void StartFight()
    {
        // In a longer battle, the half of the two partners would be full.
        (User.Storage.GameSettings.WinRoundsCount, User.Storage.GameSettings.MaxRoundsCount) = (3, 7);
        // Subscribed before the battle begins, so CheckFight runs at the start of each round's
        // fight. The list lets Dispose end the subscription.
        Streams.AddRange(_subscriptions, Streams.Subscribe(SyncEvent.RoundFightStarted, CheckFight));
        Press(ScreenType.Home, ButtonRole.TeamGo);
        Until(() => ScreenType.BattleIntro.IsOpened(), "the intro");
    }

    /// <summary>During a fight, no text about turns may be visible.</summary>
    private static void CheckFight() => Assert.False(TellsOfTurn());

    /// <summary>Whether the sign is visible that says whose turn it is.</summary>
    private static bool TellsOfTurn() => Window.GetWindow(ScreenType.HudNew)!.GetText(TextRole.Content)!.Text.Node.IsActive;

    /// <summary>
    /// Besides the turn itself, this waits until the hand is fully dealt and no popup covers it.
    /// The hand is full at the smaller of the shop's limit and the summons left: with a limit of 5
    /// and 3 summons, 3 cards are expected.
    /// </summary>
    private bool CanPlace() => Battle.Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation && Own is { IsPicked: true }
        && Cards.Count > 0 && Cards.Count == Math.Min(User.Storage.GameSettings.CoopBattleShopLimit, Battle.Get<PlayerManager>().Summons.Value)
        && !ScreenType.RoundPopup.IsOpened() && !ScreenType.BonusCards.IsOpened() && !ScreenType.YourTurn.IsOpened();

    /// <summary>
    /// Needs both states: the player's turn must not be running and the partner's must be. Between
    /// two turns neither is, and this is false.
    /// </summary>
    private bool IsTeammatesTurn() => Battle.Get<SharedState>() is { IsPreparation: true } state && Own is { IsPicked: false }
        && state.GetState(Battle.Get<Teams>().Teammate) is { IsPicked: true };

    private void PlayTurn()
    {
        StepSeconds(1f);
        var player = Battle.Get<PlayerManager>();
        while (player.Summons.Value > 0)
        {
            Assert.True(TellsOfTurn());
            // Taken before the click, so the wait below can tell that this click used up exactly
            // one summon.
            var left = player.Summons.Value;
            // Cards is read again in each pass, so index 0 is the first card still in the hand.
            Do(new ScriptedHand(Stage).Click(ScriptedHand.PlaceOf(Cards[0].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Node)));
            Until(() => player.Summons.Value == left - 1, "a tapped card on the field");
            StepSeconds(0.5f);
        }

        // There is nothing left to place.
        Assert.False(TellsOfTurn());
        // Using up the summons doesn't end the turn here. The player still has to press the
        // button.
        Press(ScreenType.HudNew, ButtonRole.Fight);
        Until(() => Own is { IsPicked: false }, "the end of the turn");
    }

    /// <summary>Clicks on a cell to show it to the partner. This uses up one of the round's pings.</summary>
    private void Point()
    {
        // The number before all three gestures. Only the first may lower it, so the two later
        // checks expect the same left - 1.
        var left = Battle.Get<TeammatePings>().Left.Value;
        Do(new ScriptedHand(Stage).Click(
            Battle.Get<Camera>().WorldToScreen(Battle.Get<BattlegroundView>().GetNormalViewPosition(2, 2))));
        Step(2);
        Assert.Equal(left - 1, Battle.Get<TeammatePings>().Left.Value);

        // A click beside the field uses up no ping.
        Do(new ScriptedHand(Stage).Click(
            Battle.Get<Camera>().WorldToScreen(Battle.Get<BattlegroundView>().GetNormalViewPosition(2, -1))));
        Step(2);
        Assert.Equal(left - 1, Battle.Get<TeammatePings>().Left.Value);

        // Nor does a touch that begins on a button and ends on the field.
        Do(new ScriptedHand(Stage).Drag(
            ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Exit)!.Button.Node),
            Battle.Get<Camera>().WorldToScreen(Battle.Get<BattlegroundView>().GetNormalViewPosition(2, 3))));
        Step(2);
        Assert.Equal(left - 1, Battle.Get<TeammatePings>().Left.Value);
    }

    /// <summary>
    /// Lets the game run until the gesture is over, so the code after it sees its full effect.
    /// </summary>
    private void Do(Task gesture) => Until(() => gesture.IsCompleted, "a gesture");
}
