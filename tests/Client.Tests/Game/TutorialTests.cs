using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Tutorial;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Commands;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Demos;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;
using Kesh.Server;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game;

/// <summary>Tests the tutorial. To do a step, most tests touch what the tutorial's hand points at.</summary>
public sealed class TutorialTests : GameFixture
{
    private static readonly List<TutorialPhaseConf> Phases = [.. DB.Load(DB.PackedFolder).GetAll<TutorialPhaseConf>()];

    /// <summary>The dialogs of the first fight.</summary>
    private static readonly string[] Fight = [.. Phases[0].Dialogs.Select(static dialog => dialog.TechnicalName)];

    /// <summary>The dialogs of the lesson at home.</summary>
    private static readonly string[] Home =
    [
        "deck", "card", "details", "upgrade", "close", "home",
        "errands", "career", "take", "chest", "errands_close", "fight"
    ];

    private TutorialWindow? Overlay => Window.GetWindow(ScreenType.TutorialDialog) as TutorialWindow;

    private Client.Foundation.Container.Level Scene => Stage.Root.GetInChildren<Client.App.Scenes.SceneLevel>()!.Level!;

    private List<Node> Hand =>
        Window.GetWindow(ScreenType.HudNew)?.GetInnerRef(InnerRefRole.Self)?.GetContainer(ContainerRole.Cards)?.Instances ?? [];

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { HasTutorial = true };

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_who_follows_the_hand_gets_through_the_whole_tutorial(bool isWide)
    {
        IsWide = isWide;
        StartGame();
        Array.ForEach(Fight, FollowHand);
        var fight = Scene.Get<PlayerManager>();
        FinishFight();
        Assert.Equal((0, Phases[0].Rounds.Count), (fight.OpponentLifes.Value, fight.FullOpponentLifes.Value));
        Assert.Equal("0%", Window.GetWindow(ScreenType.FightFinishDuel)!.GetText(TextRole.PlayerWinRate)!.Value);
        ComeHome();
        Assert.Equal((1, 1), (User.TutorialPhaseIndex.Value, User.WinCount.Value));
        var levels = User.AvailCards.Sum(static card => card.LevelIndex);
        Array.ForEach(Home, FollowHand);
        Until(() => ScreenType.SearchOpponent.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Battle, "the second fight");
        Assert.Equal((2, levels + 1), (User.TutorialPhaseIndex.Value, User.AvailCards.Sum(static card => card.LevelIndex)));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_lesson_can_hide_the_rewards_of_its_fight()
    {
        StartGame();
        Get<TutorialManager>().TutorialPhases[0].HideFightRewards = true;
        Array.ForEach(Fight, FollowHand);
        FinishFight();
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Until(() => ScreenType.FightRewardsDuel.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Base, "home");
        Assert.False(ScreenType.FightRewardsDuel.IsOpened());
    }

    [Theory]
    [InlineData(750, 1334)]
    [InlineData(1600, 900)]
    public void The_arrow_points_at_the_hearts(int width, int height)
    {
        StartGame();
        Stage.Size = new Vector2(width, height);
        Until(() => Overlay is { IsOpened: true }, "the first dialog");
        var phase = Get<TutorialManager>().TutorialPhases[0];
        phase.Dialogs[0].Properties.ShowHeartsArrow = true;
        ScreenType.TutorialDialog.Close();
        ScreenType.TutorialDialog.Open(Scene.Get<BattleMarks>().Describe(phase.Dialogs[0]));
        StepSeconds(0.2f);
        var heart = Window.GetWindow(ScreenType.HudNew)!.GetContainer(ContainerRole.PlayerHearts)!.Instances[0].Rect!.WorldBox;
        var arrow = Overlay!.GetObject(ObjectRole.HeartsArrow)!;
        Assert.True(arrow.IsActive);
        Assert.Equal(heart.Min.X, arrow.Rect!.WorldBox.Max.X, 1f);
        Assert.Equal(heart.Center.Y, arrow.Rect.WorldBox.Center.Y, 1f);
    }

    /// <summary>
    /// Touches are blocked while the next dialog is about to open. If it doesn't open, the player must be able to touch
    /// something after a few seconds.
    /// </summary>
    [Fact]
    public void Touches_are_blocked_until_the_next_dialog_but_only_for_a_few_seconds()
    {
        StartAtHomeAsNewcomer();
        WaitForHand("deck");
        var lessons = Scene.Get<BaseTutorialController>();
        lessons.CanShowDialog = false;
        FollowHand("deck");
        Assert.True(Stage.Pointers.IsLocked);
        StepSeconds(3.2f);
        Assert.False(Stage.Pointers.IsLocked);
        lessons.CanShowDialog = true;
        WaitForHand("card");
    }

    [Fact]
    public void A_dialog_that_has_closed_lets_clicks_through_while_it_fades_out()
    {
        StartAtHomeAsNewcomer();
        WaitForHand("deck");
        StepSeconds(0.5f);
        var dialog = Overlay!.Node;
        var places = Enumerable.Range(1, 99).Select(step => Stage.Size * (step / 100f)).Where(IsBlocked).ToList();
        Assert.NotEmpty(places);
        ScreenType.TutorialDialog.Close();
        Step();
        Assert.True(dialog.IsActive);
        Assert.DoesNotContain(places, IsBlocked);

        bool IsBlocked(Vector2 place) => Stage.Pointers.Top(place)?.IsUnder(dialog) == true;
    }

    [Fact]
    public void The_bubble_above_the_chest_stays_in_its_place_while_it_fades_out()
    {
        IsWide = true;
        StartAtHomeAsNewcomer();
        Array.ForEach(Home[..^3], FollowHandQuickly);
        WaitForHand("chest");
        StepSeconds(1f);
        var (bubble, look) = (Overlay!.GetObject(ObjectRole.Bubble)!.Rect!, Overlay.Node.Get<AlphaGroup>()!);
        var place = bubble.WorldBox;
        Until(() => look.Alpha < 1f, "the chest, which opens by itself");
        for (; look.Alpha > 0f; Step())
        {
            Assert.Equal(place, bubble.WorldBox);
        }
    }

    [Fact]
    public void The_first_dialog_opens_when_the_field_and_the_castles_are_in_place()
    {
        StartGame();
        Until(() => Overlay is { IsOpened: true }, "the first dialog");
        Assert.True(Overlay!.Node.Get<AlphaGroup>()!.Alpha < 0.5f, "The dialog appears at once instead of fading in");
        var ground = Scene.Get<BattlegroundView>();
        Assert.Equal((Vector2.Zero, true, true), (ground.CellsRoot.LocalPosition, ground.NexusTop.Node.IsActive, ground.NexusBottom.Node.IsActive));

        // Emotes aren't explained yet, so they have no button.
        Assert.False(Window.GetWindow(ScreenType.HudNew)!.GetButton(ButtonRole.Chat)!.Button.Node.IsActive);
    }

    [Fact]
    public void A_lesson_starts_again_after_a_restart_and_leaving_its_fight_skips_the_tutorial()
    {
        StartGame();
        Array.ForEach(Fight[..^1], FollowHand);
        EndGame();
        StartGame();
        FollowHand(Fight[0]);
        User.Storage.BattlePassSettings.MinTutorialPhaseIndex = Phases.Count;

        // The player leaves the fight while the tutorial shows a dialog.
        Until(() => Overlay is { IsOpened: true }, "the next dialog");
        Step(2);
        Strike(Key.Escape);
        WaitFor(ScreenType.FightEscape);
        StepSeconds(0.5f);
        Click(Window.GetWindow(ScreenType.FightEscape)!.GetButton(ButtonRole.Ok)!, ButtonRole.Ok);
        Until(() => ScreenType.Home.IsOpened() || ScreenType.FightFinishDuel.IsOpened(), "home");
        Assert.False(ScreenType.FightFinishDuel.IsOpened(), "The player was told that they lose nothing");
        Assert.Equal((Phases.Count, 0, 0), (User.TutorialPhaseIndex.Value, User.FightsCount.Value, User.Rating.Value));
        StepSeconds(3f);
        Assert.False(ScreenType.TutorialDialog.IsOpened());
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Closes the game at each dialog in turn. After the next start, the lesson must begin again. But if the player has
    /// already upgraded a card, they have learnt enough, and the lesson must be over.
    /// </summary>
    [Fact]
    public void The_game_can_be_closed_at_any_dialog_without_leaving_the_player_stuck()
    {
        for (var step = 0; step < Fight.Length; step++)
        {
            StartGame();
            Array.ForEach(Fight[..step], FollowHand);
            WaitForHand(Fight[step]);
            EndGame();
        }

        StartGame();
        FollowHand(Fight[0]);
        EndGame();
        for (var step = 0; step < Home.Length; step++)
        {
            StartAtHomeAsNewcomer();
            Array.ForEach(Home[..step], FollowHand);
            WaitForHand(Home[step]);
            StepSeconds(0.5f);
            var hasLearnt = step > Array.IndexOf(Home, "upgrade");
            EndGame();
            StartGame();
            Until(() => ScreenType.Home.IsOpened(), "home");
            if (hasLearnt)
            {
                StepSeconds(2f);
                Assert.Equal((Home[step], 2, false), (Home[step], User.TutorialPhaseIndex.Value, ScreenType.TutorialDialog.IsOpened()));
                Press(ScreenType.Home, ButtonRole.Fight);
                Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "a fight");
            }
            else
            {
                FollowHand(Home[0]);
            }

            EndGame();
        }

        Assert.Empty(Errors);
    }

    [Fact]
    public void Other_touches_and_keys_dont_lead_away_from_a_lesson()
    {
        StartAtHomeAsNewcomer();
        foreach (var dialog in Home)
        {
            // The chest opens by itself, or at a touch anywhere on the screen. So there is nothing else to try.
            if (dialog != "chest")
            {
                WaitForHand(dialog);
                StepSeconds(0.6f);
                TryOtherThings(dialog);
            }

            if (dialog == "take")
            {
                // Enter presses the button at which the hand points.
                Strike(Key.Enter);
            }
            else
            {
                FollowHand(dialog);
            }
        }

        Until(() => User.TutorialPhaseIndex.Value == 2, "the lesson's end");
        Assert.Empty(Errors);
    }

    /// <summary>
    /// Otherwise, the shadow of the finished step would cover half of the unit that the player has just placed.
    /// </summary>
    [Fact]
    public void After_a_drag_the_hand_returns_only_if_the_drop_was_wrong()
    {
        StartGame();
        WaitForHand(Fight[0]);
        StepSeconds(0.8f);

        // A long press without a movement isn't a drag.
        var (finger, place) = (new ScriptedHand(Stage), Stage.Size / 2f);
        _ = finger.Press(place);
        StepSeconds(0.3f);
        Assert.NotNull(Overlay!.PointsAt);
        _ = finger.Release(place);
        Step(2);
        var drag = finger.Drag(Hand[0].Rect!.WorldBox.Center, new Vector2(2f, Stage.Size.Y / 2f));
        Until(() => drag.IsCompleted, "a drag to the window's edge");
        Step(2);
        Assert.Null(Overlay.PointsAt);
        StepSeconds(0.8f);
        Assert.NotNull(Overlay.PointsAt);

        FollowHand(Fight[0]);
        Until(
            () =>
            {
                var isNext = Log.Any(static line => line.Contains($"_{Fight[1]}"));
                Assert.True(isNext || Overlay.PointsAt == null, "The hand has returned");
                return isNext;
            },
            "the next dialog");
    }

    /// <summary>
    /// Double-clicks at nearly every step. The second click must not undo what the first one did, such as opening a
    /// card's menu.
    /// </summary>
    [Fact]
    public void A_double_click_does_only_one_step_of_a_lesson()
    {
        StartAtHomeAsNewcomer();
        foreach (var dialog in Home)
        {
            if (dialog is "chest" or "fight")
            {
                FollowHand(dialog);
                continue;
            }

            WaitForHand(dialog);
            StepSeconds(0.8f);
            var place = Overlay!.PointsAt!.Value;
            Click(place);
            Click(place);
        }

        Until(() => User.TutorialPhaseIndex.Value == 2, "the lesson's end");
        Assert.Equal(Home, Reported());
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_lesson_skips_the_way_out_of_the_errands_if_the_player_has_left_them_before_the_chest()
    {
        StartAtHomeAsNewcomer();
        Array.ForEach(Home[..^3], FollowHandQuickly);
        Step(2);
        WaitFor(ScreenType.Quests);
        Strike(Key.Escape);
        Assert.False(ScreenType.Quests.IsOpened());
        Assert.Equal(
            ["#tutor# OnScreenOpened Quests", "#tutor# OnScreenClosed Quests"],
            Log.Where(static line => line.StartsWith("#tutor# OnScreen", StringComparison.Ordinal) && line.EndsWith("Quests", StringComparison.Ordinal)));
        FollowHand("chest");
        FollowHand("fight");
        Until(() => User.TutorialPhaseIndex.Value == 2, "the lesson's end");
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_lesson_continues_where_it_was_if_the_player_lands_in_the_bank()
    {
        StartAtHomeAsNewcomer();
        Array.ForEach(Home[..^3], FollowHandQuickly);
        FollowHand("chest");
        WaitForHand("errands_close");
        var shown = Shown().Count();
        MainMenuTabs.Bank.Activate();
        FollowHand("home");
        FollowHand("fight");
        Assert.Equal(["home", "fight"], Shown().Skip(shown));
        Until(() => User.TutorialPhaseIndex.Value == 2, "the lesson's end");
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_lesson_goes_back_a_step_if_the_button_that_it_shows_has_gone()
    {
        StartAtHomeAsNewcomer();
        Array.ForEach(Home[..2], FollowHand);
        LoseMenu();
        FollowHand("card");
        LoseMenu();

        // The lesson goes back only once from each step. It has already done so from "details", so this time it
        // continues with "upgrade" and goes back to "card" from there.
        WaitForHand("card");
        Assert.Equal(["deck", "card", "details"], Reported());
        Array.ForEach(Home[1..], FollowHand);
        Assert.Equal(Home, Reported());

        void LoseMenu()
        {
            WaitForHand("details");
            StepSeconds(0.6f);
            Window.GetWindow(ScreenType.Deck)!.GetButton(ButtonRole.Deselect)!.Button.Click();
            StepSeconds(0.5f);
            Click(new Vector2(2f, Stage.Size.Y / 2f));
        }
    }

    [Fact]
    public void A_player_who_starts_a_duel_before_the_first_dialog_still_gets_the_lesson()
    {
        StartAtHomeAsNewcomer();
        Until(() => ScreenType.Home.IsOpened(), "home");
        Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!.Button.Click();
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "a fight");
        Assert.Equal(1, User.TutorialPhaseIndex.Value);
        WinFight();
        FollowHand(Home[0]);
    }

    /// <summary>
    /// The first hint at home waits until the rewards of the fight have landed. Until then, a click on "Duel!" must not
    /// lead the player out of their lesson.
    /// </summary>
    /// <param name="key">The key that the player presses; null if they click.</param>
    [Theory]
    [InlineData(null)]
    [InlineData(Key.Enter)]
    [InlineData(Key.Escape)]
    public void A_click_or_key_before_the_first_dialog_at_home_opens_that_dialog_and_does_nothing_else(Key? key)
    {
        StartGame();
        WinFight();
        StepSeconds(0.3f);
        Assert.Equal((false, false), (ScreenType.TutorialDialog.IsOpened(), Stage.Pointers.IsLocked));
        if (key is { } pressed)
        {
            Strike(pressed);
        }
        else
        {
            Click(ScriptedHand.PlaceOf(Window.GetWindow(ScreenType.Home)!.GetButton(ButtonRole.Fight)!.Button.Node));
        }

        StepSeconds(0.1f);
        Assert.Equal([ScreenType.Home, ScreenType.TutorialDialog], UIController.GetOpenedScreens()!.TakeLast(2));
        FollowHand(Home[0]);
        Assert.Empty(Errors);
    }

    /// <summary>For example, a season ends at that moment.</summary>
    [Fact]
    public void A_popup_that_comes_before_the_first_dialog_at_home_opens_first()
    {
        StartGame();
        WinFight();
        StepSeconds(0.3f);
        Get<ScreenQueueController>().Add(ScreenType.PopupAlert, new AlertContext("", "News", null));
        WaitFor(ScreenType.PopupAlert);
        StepSeconds(1f);
        Assert.False(ScreenType.TutorialDialog.IsOpened());
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        FollowHand(Home[0]);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_lesson_on_upgrades_also_starts_for_a_player_who_has_already_upgraded_a_card()
    {
        StartAtHomeAsNewcomer(phase: Phases.Count);
        WaitFor(ScreenType.Home);
        var card = User.AvailCards[0];
        (card.LevelIndex, card.Count, User.Gold.Value) = (1, 1000, 100000);
        Streams.Raise(UiEvent.ActivateBaseTutorial, new TutorialPhaseConf
        {
            TechnicalName = "later", PhaseType = PhaseType.Base, ActivationCondition = ActivationCondition.CanUpgradeAnyCard,
            ActivateImmediately = true, DialogSequence = Phases[1].DialogSequence,
        });
        WaitForHand(Home[0]);
    }

    [Fact]
    public void A_lesson_continues_when_a_lost_server_is_back()
    {
        StartGame();
        FollowHand(Fight[0]);
        KillServer();
        new SetTutorialPhaseCommand(0).Send();
        WaitFor(ScreenType.PopupNetworkError);
        StartServer();
        TryAgain();
        Array.ForEach(Fight[1..], FollowHand);
        ComeHome();
        FollowHand(Home[0]);
        Assert.Equal((1, 1), (User.TutorialPhaseIndex.Value, User.WinCount.Value));
    }

    /// <summary>
    /// The player places cards before the tutorial tells them to. Only the right cells may accept a card, because a
    /// card on another cell would be in the way later.
    /// </summary>
    [Fact]
    public void A_player_who_does_a_step_too_early_can_still_finish_the_lesson()
    {
        StartGame();
        var later = Phases[0].Dialogs[^1].Properties.Cell2;
        foreach (var dialog in Phases[0].Dialogs)
        {
            if (dialog.Properties is { HandType: HandType.AnimateFromDeckToCell, AnimateFromDeckToCellCoords: var cell })
            {
                // The wrong cell is the one to which a unit belongs at the end, if possible.
                var wrong = later == cell ? new Cell(int.Abs(cell.Col - 1), cell.Row) : later;
                Assert.Equal((false, true), (PlaceAtOnce(wrong.Row, wrong.Col), PlaceAtOnce(cell.Row, cell.Col)));
            }
            else
            {
                FollowHand(dialog.TechnicalName);
            }
        }

        ComeHome();
        FollowHand(Home[0]);
        Assert.Equal((1, 1), (User.TutorialPhaseIndex.Value, User.WinCount.Value));
        Assert.Empty(Errors);
    }

    /// <summary>The tutorial lights up two units, but asks for a click on "Fight!".</summary>
    [Theory, InlineData(false), InlineData(true)]
    public void Units_that_the_tutorial_shows_beside_the_fight_button_cant_be_moved_or_opened(bool isWide)
    {
        IsWide = isWide;
        StartGame();
        var (first, last) = (Phases[0].Dialogs[0].Properties, Get<TutorialManager>().TutorialPhases[0].Dialogs[^1].Properties);
        if (last.MaskType != MaskType.NeighboursAndButton)
        {
            // The authors' last dialog shows only the button, so let it also show the first unit.
            (last.MaskType, last.DisableUnitMoving, last.DisableUnitInfo) = (MaskType.NeighboursAndButton, true, true);
            last.Cell1 = last.Cell2 = first.AnimateFromDeckToCellCoords;
        }

        Array.ForEach(Fight[..^1], FollowHand);
        WaitForHand(Fight[^1]);
        StepSeconds(0.8f);
        var (squad, camera) = (Scene.Get<BattleManager>().Squad, Scene.Get<Camera>());
        var cells = squad.ConvertAll(static unit => unit.Coords);
        Assert.Equal(new[] { last.Cell1, last.Cell2 }.Distinct().Select(static cell => new Coords(cell.Row, cell.Col)), cells);
        var light = Overlay!.Node.GetInChildren<TutorialShadow>()!.Holes[1];
        foreach (var unit in squad)
        {
            // The first fighter holds his pan this far from the middle, in world units.
            var sides = new Box(new(-1.1f, 0f), new(1.1f, 0f)).Transform(unit.View!.Node.WorldMatrix);
            Assert.InRange(camera.WorldToScreen(sides.Min).X, light.Min.X, light.Max.X);
            Assert.InRange(camera.WorldToScreen(sides.Max).X, light.Min.X, light.Max.X);

            var (hand, place) = (new ScriptedHand(Stage), camera.WorldToScreen(unit.View!.Home));
            _ = hand.Press(place);
            StepSeconds(0.8f);
            Assert.False(ScreenType.BattleCardInfo.IsOpened());
            _ = hand.Release(place);
            Step(2);
            var drag = hand.Drag(place, camera.WorldToScreen(Scene.Get<BattlegroundView>().GetNormalViewPosition(1, 1)));
            Until(() => drag.IsCompleted, "a drag");
            Step(2);

            // The hint says that only new fighters can move, but now none can.
            Assert.False(ScreenType.Hint.IsOpened());
        }

        Assert.Equal(cells, squad.ConvertAll(static unit => unit.Coords));
        FollowHand(Fight[^1]);
        Assert.Empty(Errors);
    }

    /// <summary>Throws a card to a cell before the tutorial shows where the card belongs.</summary>
    /// <returns>Whether the card stays in that cell.</returns>
    private bool PlaceAtOnce(int row, int col)
    {
        var rested = 0f;
        Until(() => (rested = IsDealt() ? rested + FrameSeconds : 0f) > 0.06f, "a hand that can be used");
        var cell = Scene.Get<Camera>().WorldToScreen(Scene.Get<BattlegroundView>().GetNormalViewPosition(row, col));
        var placed = Scene.Get<BattleManager>().Squad.Count;
        for (var tries = 0; tries < 3 && Scene.Get<BattleManager>().Squad.Count == placed; tries++)
        {
            var flick = new ScriptedHand(Stage).Drag(
                Hand[0].Rect!.WorldBox.Center, cell, frames: Math.Max(2, (int)(0.034f / FrameSeconds)), throws: true);
            Until(() => flick.IsCompleted, "the flick");
            StepSeconds(0.03f);
        }

        return Scene.Get<BattleManager>().Squad.Count > placed;

        bool IsDealt() =>
            Project.AppContext.AppPhase.Value == AppPhase.Battle && Hand.Count > 0
            && Scene.Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation
            && Hand.TrueForAll(static card => card.Get<ReferenceView>()!.LastState != StateRole.Invisible);
    }

    private void TryOtherThings(string dialog)
    {
        var (screens, size) = (string.Join(' ', UIController.GetOpenedScreens()!), Stage.Size);
        Stage.Size = new Vector2(1600, 1000);
        StepSeconds(0.2f);
        Stage.Size = size;
        StepSeconds(0.2f);
        foreach (var place in new[] { new Vector2(0.3f, 0.6f), new Vector2(0.93f, 0.75f), new Vector2(0.02f, 0.3f) })
        {
            Click(place * size);
        }

        // While the hand points at a window's close button, Escape may press it, too.
        if (dialog is not ("close" or "errands_close"))
        {
            Strike(Key.Escape);
        }

        StepSeconds(0.4f);
        Assert.Equal((dialog, screens), (dialog, string.Join(' ', UIController.GetOpenedScreens()!)));
    }

    /// <summary>
    /// Starts the game with a new player whose first fight counts as finished. Doesn't wait until the home screen
    /// opens.
    /// </summary>
    /// <param name="phase">Number of lessons that count as finished.</param>
    private void StartAtHomeAsNewcomer(int phase = 1)
    {
        KillServer();
        File.Delete(Path.Combine(Folder, "server.db"));
        StartServer();
        StartGame();
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the first fight");
        new SetTutorialPhaseCommand(phase).Send();
        StepSeconds(0.5f);
        EndGame();
        StartGame();
    }

    /// <summary>Waits for the first round of a fight, wins the fight and comes home.</summary>
    private void WinFight()
    {
        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Battle, "the fight");
        Until(() => Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation, "its first round");
        Streams.Raise(DebugEvent.WinFight);
        ComeHome();
    }

    /// <summary>
    /// Waits for the end of the fight. Wins further rounds if the tutorial has no dialogs for them.
    /// </summary>
    private void FinishFight()
    {
        var explained = Phases[0].Dialogs.Max(static dialog => dialog.HideTrigger.RoundIndex);
        Until(
            () =>
            {
                if (Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation && Scene.Get<SharedState>().RoundIndex > explained)
                {
                    Step(2);
                    Streams.Raise(DebugEvent.WindRound);
                }

                return ScreenType.FightFinishDuel.IsOpened();
            },
            "the end of the fight");
    }

    private void ComeHome()
    {
        FinishFight();
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Until(() => ScreenType.FightRewardsDuel.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Base, "the rewards");
        if (ScreenType.FightRewardsDuel.IsOpened())
        {
            Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        }

        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened(), "home");
    }

    /// <summary>
    /// Waits for a dialog and does what its hand shows: clicks where the hand taps, or drags along the way that it
    /// slides.
    /// </summary>
    private void FollowHand(string dialog)
    {
        WaitForHand(dialog);
        if (dialog == "chest")
        {
            var rewards = Window.GetWindow(ScreenType.Reward)!;
            var (chest, button) = (rewards.GetImage(ImageRole.ChestBase)!.Node.Rect!, rewards.GetButton(ButtonRole.Open)!.Button.Node.Rect!);
            Assert.True(button.WorldBox.Contains(chest.WorldBox.Center), "The hand appears before the chest has fallen into its place");
        }

        StepSeconds(0.8f);
        var places = new List<Vector2>();

        // At home, the hand taps in one place. In battles, it may slide for two seconds.
        var seconds = Project.AppContext.AppPhase.Value == AppPhase.Battle ? 2f : 0.5f;
        for (var end = Loop.Clock.RealTime + seconds; Loop.Clock.RealTime < end;)
        {
            Step();
            places.Add(Overlay?.PointsAt ?? throw new InvalidOperationException($"The hand of \"{dialog}\" has gone"));
        }

        var bubble = Overlay!.GetObject(ObjectRole.Bubble)!;
        Assert.DoesNotContain(places, place => bubble.IsActive && bubble.Rect!.WorldBox.Contains(place));
        var (text, picture) = (bubble.Rect!.WorldBox, Overlay.GetObject(ObjectRole.Container)!.GetInChildren<Image>()!.Node.Rect!.WorldBox);
        Assert.False(bubble.IsActive && text.Overlaps(picture, 1f), $"The hand of \"{dialog}\" covers what the bubble says");
        var (from, to) = (places.MinBy(static place => place.Y), places.MaxBy(static place => place.Y));
        var hand = new ScriptedHand(Stage);
        var gesture = Vector2.Distance(from, to) > 5f ? hand.Drag(from, to) : hand.Click(from);
        Until(() => gesture.IsCompleted, "the gesture");
        Step(2);
        if (dialog == "chest")
        {
            LookAtRewards();
        }
    }

    /// <summary>Waits for a dialog and clicks where its hand taps, without looking at the dialog.</summary>
    private void FollowHandQuickly(string dialog)
    {
        WaitForHand(dialog);
        StepSeconds(0.8f);
        Click(Overlay!.PointsAt!.Value);
    }

    private void Click(Vector2 place)
    {
        var click = new ScriptedHand(Stage).Click(place);
        Until(() => click.IsCompleted, "a click");
    }

    /// <summary>Returns the names of the dialogs at home that have opened. Some may have opened again.</summary>
    private IEnumerable<string> Shown() =>
        Log.Where(static line => line.Contains("#tutor# dialog first_home_")).Select(static line => line.Split("first_home_")[1].Split(' ')[0]);

    /// <summary>Returns the names of the tutorial's steps at home that the game has reported to the server.</summary>
    private IEnumerable<string> Reported() =>
        Log.Where(static line => line.Contains("\"name\": \"first_home_")).Select(static line => line.Split("first_home_")[1].Split('"')[0]);

    private void WaitForHand(string dialog) => Until(
        () =>
        {
            // A popup comes first if new players already own enough cards for the adventure.
            CloseGreeting();
            return Overlay?.PointsAt != null && Log.Last(static line => line.Contains("#tutor# dialog") && line.Contains("opened")) is { } opened
                && (opened.EndsWith($"_{dialog}", StringComparison.Ordinal) || opened.Contains($"_{dialog} opened"));
        },
        $"the hand of \"{dialog}\"");
}
