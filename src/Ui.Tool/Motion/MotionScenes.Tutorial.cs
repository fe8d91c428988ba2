using System.Numerics;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;

namespace Kesh.Ui.Tool.Motion;

/// <content>Scenes of the tutorial.</content>
internal static partial class MotionScenes
{
    /// <summary>Time in which the tutorial's hand shows its whole gesture, in frames.</summary>
    private const int HandFrames = 130;

    /// <summary>A new player first clicks on what the tutorial says, and then drags the card.</summary>
    private static void ClickInTutorial(FilmedGame game)
    {
        game.Until(() => Window.GetWindow(ScreenType.TutorialDialog) is TutorialWindow { PointsAt: not null }, "the tutorial's hand");
        game.Wait(1.5);
        game.Roll();
        game.Click(((TutorialWindow)Window.GetWindow(ScreenType.TutorialDialog)!).GetObject(ObjectRole.Bubble)!);
        game.Wait(1.5);
        game.Drag(PlaceOfCard(), PlaceOfCell(game, 3, 2), 20);
        game.Wait(2);
    }

    /// <summary>A new player has won their first fight. The tutorial then shows them their cards and errands.</summary>
    private static void LearnAtHome(FilmedGame game)
    {
        for (; !ScreenType.FightFinishDuel.IsOpened(); game.Wait(0.3))
        {
            FollowHand(game);
        }

        game.Roll();
        LeaveResults(game);
        game.Until(() => game.IsHome, "home");
        for (game.Wait(1); !ScreenType.SearchOpponent.IsOpened() && !ScreenType.HudNew.IsOpened(); game.Wait(0.3))
        {
            FollowHand(game);
            SkipRewards(game);
        }
    }

    /// <summary>Waits for the tutorial's hand, if it shows one, and does what it shows.</summary>
    private static void FollowHand(FilmedGame game)
    {
        if (Window.GetWindow(ScreenType.TutorialDialog) is not TutorialWindow { PointsAt: { } first } overlay)
        {
            return;
        }

        var (low, high) = (first, first);
        for (var i = 0; i < HandFrames; i++)
        {
            game.Wait(1.0 / 60.0);
            var place = overlay.PointsAt ?? low;
            (low, high) = (place.Y < low.Y ? place : low, place.Y > high.Y ? place : high);
        }

        if (Vector2.Distance(low, high) > 5f)
        {
            game.Drag(low, high, 20);
        }
        else
        {
            game.Click(low, "click where the hand points");
        }
    }
}
