/*
 * Changes Stage.Size while a duel or a window is open and compares the layout with a reference.
 * The duel test compares the sizes of UI elements with those of a duel that began in the same
 * shape. The other test opens several windows in turn and lets FollowsResizing check that a
 * pointer stays on its target. Both let some time pass after a change, so that the layout can
 * settle before they measure.
 */
using System.Numerics;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Game;

/// <summary>Changes the shape of the game's window while something is open.</summary>
public sealed class ResizedWindowTests : GameFixture
{
    /// <summary>
    /// Width divided by height is 0.56 here, 1.78 for Wide and 1.18 for NearlySquare, so the shapes
    /// lie on both sides of a square.
    /// </summary>
    private static readonly Vector2 Tall = new(562f, 1000f);
    private static readonly Vector2 Wide = new(1600f, 900f);
    private static readonly Vector2 NearlySquare = new(1000f, 850f);

    protected override int FramesPerSecond => 20;

    /// <summary>
    /// The battle's scene is built anew for each duel, so the second one has been wide from the start.
    /// </summary>
    [Fact]
    public void A_duel_looks_as_if_it_had_begun_in_the_new_shape()
    {
        Tweaks.Instance.InfinitePreparation = true;
        StartAtHome();
        Stage.Size = Tall;
        StartDuel();
        var tall = Measure(ScreenType.HudNew);
        Stage.Size = Wide;
        StepSeconds(0.5f);
        var changed = Measure(ScreenType.HudNew);
        Stage.Size = Tall;
        StepSeconds(0.5f);
        // Going back must restore the first sizes, which shows that the wide shape has left
        // nothing behind.
        Assert.Equal(tall, Measure(ScreenType.HudNew));

        // Returns home before the size changes, so that the next duel is built in the wide window
        // instead of being resized.
        Streams.Raise(UiEvent.FightModeReturnToBase);
        WaitFor(ScreenType.Home);
        Stage.Size = Wide;
        StartDuel();
        Assert.Equal(Measure(ScreenType.HudNew), changed);
        Assert.Empty(Errors);
    }

    [Fact]
    public void Whatever_points_at_something_still_does_in_the_new_shape()
    {
        StartAtHome();
        Stage.Size = Tall;
        User.RatingMax.Value = 300;
        StepSeconds(0.5f);
        var home = Window.GetWindow(ScreenType.Home)!;
        var (bar, next) = (home.GetContainer(ContainerRole.Separators)!.Node.Rect!, home.GetObject(ObjectRole.Bubble)!);
        // The bubble's anchor gives its share of the bar's width. With a share of 0.25 and a bar
        // 400 pixels wide, the target is 100 pixels from the bar's minimum, at half its height.
        FollowsResizing("the next reward", next, () => bar.WorldBox.Min + (bar.WorldBox.Size * new Vector2(ShareOf(next), 0.5f)));

        home.GetButton(ButtonRole.MoneyInfo)!.Button.Click();
        StepSeconds(0.5f);
        var tip = ((BubbleWindow)Window.GetWindow(ScreenType.InfoBubble)!).TailsAnchors.First(static tip => tip.Node.IsActive).Node;
        FollowsResizing("the explanation", tip, () => home.GetObject(ObjectRole.MoneyInfoAnchor)!.WorldPosition);
        ScreenType.InfoBubble.Close();

        ScreenType.DailyBonus.Open();
        StepSeconds(1f);
        var today = Window.GetWindow(ScreenType.DailyBonus)!.GetContainer(ContainerRole.Common)!.Instances[0];
        FollowsResizing("the hand", Window.GetWindow(ScreenType.DailyBonus)!.GetObject(ObjectRole.Hand)!, () => today.WorldPosition);
        ScreenType.DailyBonus.Close();

        MainMenuTabs.Deck.Activate();
        StepSeconds(1f);
        var deck = Window.GetWindow(ScreenType.Deck)!;
        var card = deck.GetContainer(ContainerRole.Items)!.Instances[0];
        Click(card.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        StepSeconds(0.5f);
        Assert.True(deck.GetObject(ObjectRole.Panel)!.IsActive);
        FollowsResizing("the frame", deck.GetObject(ObjectRole.Panel)!, () => card.WorldPosition);
        Assert.Empty(Errors);
    }

    private static float ShareOf(Node node) => node.Rect!.AnchorMin.X;

    /// <summary>Makes the window wide, nearly square and tall again.</summary>
    private void FollowsResizing(string name, Node pointer, Func<Vector2> target)
    {
        // Tall comes last, so the next pointer starts from the shape that the test began with, and
        // Wide is again a real change.
        foreach (var size in new[] { Wide, NearlySquare, Tall })
        {
            Stage.Size = size;
            StepSeconds(0.25f);
            // The target is asked for after the steps because it moves with the layout too; a
            // point stored earlier would be out of date.
            var distance = Vector2.Distance(pointer.WorldPosition, target());
            Assert.True(pointer.IsActive && distance < 1f, $"{name} is {distance} pixels beside its target at {size}");
        }
    }

    private void StartDuel()
    {
        // Must match the number of cards that the wait below expects, because it looks for exactly
        // three.
        PrepareHand(3);
        var delay = User.Storage.GameSettings.BotFightUndoDelay.Data;
        (delay.Min, delay.Max) = (1000, 1001);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(
            static () => ScreenType.HudNew.IsOpened() &&
                Window.GetWindow(ScreenType.HudNew)!.GetInnerRef(InnerRefRole.Self)!.GetContainer(ContainerRole.Cards)!.Instances.Count == 3,
            "the hand");
        StepSeconds(2f);
    }

    /// <summary>Returns the sizes of all elements of a window.</summary>
    private static List<string> Measure(ScreenType screen)
    {
        // Sizes are rounded to whole pixels, so 99.6 and 100.2 both become 100 and count as equal.
        // The lists are compared in order, so an added, missing or reordered element makes a test
        // fail as well.
        var rects = new List<UiRect>();
        Window.GetWindow(screen)!.Node.GetAllInChildren(rects);
        return [.. rects.Select(static rect => $"{rect.Node} {rect.Size.X:F0} {rect.Size.Y:F0}")];
    }
}
