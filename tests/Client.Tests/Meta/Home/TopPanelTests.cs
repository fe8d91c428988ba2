using Kesh.Client.Meta.Home;
using Kesh.Client.Tests.Game;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Meta.Home;

public sealed class TopPanelTests : GameFixture
{
    /// <summary>Pennies fly into the purse, which comes up over whatever is open.</summary>
    [Fact]
    public void The_purse_leaves_a_screens_title_and_way_back_free()
    {
        StartAtHome();
        var figure = Stage.Root.GetInChildren<TopPanelWindow>()!.GetButton(ButtonRole.Gold)!.Button.Node;
        var top = figure.WorldPosition;
        ScreenType.Leagues.Open();
        var back = WaitFor(ScreenType.Leagues).GetButton(ButtonRole.Exit)!.Button.Node;
        StepSeconds(0.5f);
        Streams.Raise(UiEvent.ShowTopPanel);
        Step(2);
        Assert.True(figure.Rect!.WorldBox.Max.Y < back.Rect!.WorldBox.Min.Y, $"The purse is at {figure.WorldPosition}, the way back at {back.WorldPosition}");

        Streams.Raise(UiEvent.HideTopPanel);
        StepSeconds(0.5f);
        Assert.Equal(top, figure.WorldPosition);
    }
}
