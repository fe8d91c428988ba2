using Kesh.Client.DevTools;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>The list of the best by its buttons, beyond the season's end.</summary>
public sealed class LeadersTests : GameFixture
{
    [Fact]
    public void There_are_rivals_with_profiles_and_the_season_s_end_pays_for_the_place()
    {
        StartAtHome();
        var change = CommandLine.Run(["set_rating 300"]);
        Until(() => change.IsCompleted && User.Rating.Value == 300, "the rating");
        OpenList();
        var place = Own().GetText(TextRole.CurrentPlace)!.Value;
        Assert.InRange(int.Parse(place, null), 11, 49);
        Assert.Equal("300", Own().GetText(TextRole.Rating)!.Value);

        // Somebody else's profile, and back to the same place in the list.
        Press(ScreenType.Leaders, ButtonRole.GoToCurrentUserButton);
        var list = Window.GetWindow(ScreenType.Leaders)!.GetScroller(ScrollerRole.Items)!.Scroller;
        var position = list.ScrollPosition;
        Assert.True(position > 0);
        StepSeconds(0.5f);
        Click(list.ShownCells[1].Node.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        var profile = WaitFor(ScreenType.UserProfile);
        Assert.NotEqual("0", profile.GetText(TextRole.WinCount)!.Value);
        Press(ScreenType.UserProfile, ButtonRole.Exit);
        WaitFor(ScreenType.Leaders);
        Assert.Equal(position, list.ScrollPosition);
        Press(ScreenType.Leaders, ButtonRole.Exit);

        EndGame();
        Clock.Advance((float)TimeSpan.FromDays(93).TotalSeconds);
        StartAtHome();
        var letter = Assert.Single(User.MailBox, static letter => letter.Place > 0);
        Assert.NotEmpty(letter.BonusList);
        OpenList();
        Press(ScreenType.Leaders, ButtonRole.Info);
        Until(() => Own().GetText(TextRole.CurrentPlace)!.Value == $"{letter.Place}", "the last season's place");
        Press(ScreenType.Leaders, ButtonRole.Exit);
        Press(ScreenType.Leaders, ButtonRole.Exit);
        WaitFor(ScreenType.Home);
        Assert.Empty(Errors);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private static ReferenceView Own() => Window.GetWindow(ScreenType.Leaders)!.GetInnerRef(InnerRefRole.CurrentUser)!;

    private void OpenList()
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, ButtonRole.Leaders);
        var list = WaitFor(ScreenType.Leaders).GetScroller(ScrollerRole.Items)!;
        Until(() => list.Data.Count >= 50, "the list");
    }
}
