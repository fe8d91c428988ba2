using Kesh.Client.Foundation;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Demos;
using Kesh.Server;
using System.Numerics;

namespace Kesh.Client.Tests.Game;

/// <summary>A newcomer who does nothing but what the hand shows.</summary>
public sealed class TutorialTests : GameFixture
{
    private static readonly string[] Fight = ["place", "fight", "second_card", "move", "last_fight"];
    private static readonly string[] Home = ["deck", "card", "details", "upgrade", "close", "home", "fight"];

    private TutorialWindow? Overlay => Window.GetWindow(ScreenType.TutorialDialog) as TutorialWindow;

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { HasTutorial = true };

    [Fact]
    public void Who_follows_the_hand_wins_a_fight_improves_a_card_and_fights_again()
    {
        StartGame();
        Array.ForEach(Fight, FollowHand);
        ComeHome();
        Assert.Equal((1, 1), (User.TutorialPhaseIndex.Value, User.WinCount.Value));
        var levels = User.AvailCards.Sum(static card => card.LevelIndex);
        Array.ForEach(Home, FollowHand);
        Until(() => ScreenType.SearchOpponent.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Battle, "the second fight");
        Assert.Equal((2, levels + 1), (User.TutorialPhaseIndex.Value, User.AvailCards.Sum(static card => card.LevelIndex)));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_game_that_ends_in_a_lesson_begins_it_again_and_leaving_the_fight_skips_all()
    {
        StartGame();
        Array.ForEach(Fight[..3], FollowHand);
        EndGame();
        StartGame();
        FollowHand(Fight[0]);
        Press(ScreenType.HudNew);
        WaitFor(ScreenType.FightEscape);
        StepSeconds(0.5f);
        Click(Window.GetWindow(ScreenType.FightEscape)!.GetButton(ButtonRole.Ok)!, ButtonRole.Ok);
        ComeHome();
        Assert.Equal((2, 0, 0), (User.TutorialPhaseIndex.Value, User.FightsCount.Value, User.Rating.Value));
        StepSeconds(3f);
        Assert.False(ScreenType.TutorialDialog.IsOpened());
        Assert.Empty(Errors);
    }

    private void Press(ScreenType screen) => Click(Window.GetWindow(screen)!.GetButton(ButtonRole.Exit)!, ButtonRole.Exit);

    private void ComeHome()
    {
        WaitFor(ScreenType.FightFinishDuel);
        Press(ScreenType.FightFinishDuel, ButtonRole.Ok);
        Until(() => ScreenType.FightRewardsDuel.IsOpened() || Project.AppContext.AppPhase.Value == AppPhase.Base, "the rewards");
        if (ScreenType.FightRewardsDuel.IsOpened())
        {
            Press(ScreenType.FightRewardsDuel, ButtonRole.Continue);
        }

        Until(() => Project.AppContext.AppPhase.Value == AppPhase.Base && ScreenType.Home.IsOpened(), "home");
    }

    /// <summary>Clicks where it taps; where it slides from one place up to another, drags.</summary>
    private void FollowHand(string dialog)
    {
        Until(() => Log.Any(line => line.Contains("#tutor#") && line.Contains("opened") && line.EndsWith($"_{dialog}", StringComparison.Ordinal)
            || line.Contains($"_{dialog} opened")) && Overlay?.PointsAt != null, $"the hand of \"{dialog}\"");
        StepSeconds(0.8f);
        var places = new List<Vector2>();
        for (var i = 0; i < 125; i++)
        {
            Step();
            places.Add(Overlay?.PointsAt ?? throw new InvalidOperationException($"The hand of \"{dialog}\" has gone"));
        }

        var (from, to) = (places.MinBy(static place => place.Y), places.MaxBy(static place => place.Y));
        var hand = new ScriptedHand(Stage);
        var gesture = Vector2.Distance(from, to) > 5f ? hand.Drag(from, to) : hand.Click(from);
        Until(() => gesture.IsCompleted, "the gesture");
        Step(2);
    }
}
