/*
 * Checks that the castle behind the home screen appears in small wide windows without any button
 * of that screen overlapping it, and that it is hidden while the deck tab is open.
 */
using System.Numerics;
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Ui;
using Kesh.Engine.Ui.Controls;

namespace Kesh.Client.Tests.Game;

public sealed class HomeCastleTests : GameFixture
{
    [Fact]
    public void In_small_wide_windows_no_panel_of_home_covers_the_castle()
    {
        IsWide = true;
        StartAtHome();
        var castle = Stage.Root.GetInChildren<BaseBackgroundWindow>()!.GetObject(ObjectRole.Decor)!;
        // At the initial size the castle is hidden, so the checks below prove that resizing shows
        // it.
        Assert.False(castle.IsActive);
        foreach (var size in (Vector2[])[new(900f, 600f), new(1100f, 620f), new(1000f, 850f), new(1280f, 1024f)])
        {
            Stage.Size = size;
            Step(2);
            Assert.True(castle.IsActive);
            // The picture and the buttons are looked up again for each size, after two steps in
            // which the layout can follow.
            var picture = castle.Get<FadingElement>()!.Shown.GetInChildren<Image>()!.Node.Rect!;
            var buttons = new List<Button>();
            Window.GetWindow(ScreenType.Home)!.Node.GetAllInChildren(buttons);

            // When the castle appears, it is a little larger than its place for a moment.
            for (var end = Loop.Clock.RealTime + 0.4; Loop.Clock.RealTime < end; Step())
            {
                // Checked in every step of 0.4 seconds, because a single check could miss the
                // moment of overlap.
                Assert.DoesNotContain(buttons, button => button.Node.Rect!.WorldBox.Overlaps(picture.WorldBox));
            }
        }

        // The panels of the other tabs would cover it.
        MainMenuTabs.Deck.Activate();
        Assert.False(castle.IsActive);
        MainMenuTabs.Home.Activate();
        Assert.True(castle.IsActive);
    }
}
