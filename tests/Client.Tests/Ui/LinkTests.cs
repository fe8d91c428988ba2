/*
 * Checks links that name a place in the UI and can be kept as text, and selectors that pick out
 * buttons. A link goes through Serialize and Parse and has to come back with equal parts, while
 * unreadable text has to leave defaults instead of throwing. The selector test runs one table of
 * ids and tags through both overloads of Match, which differ in strictness.
 */
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Tests.Ui;

public class LinkTests
{
    [Fact]
    public void A_link_is_the_same_after_writing_and_reading_it_as_text()
    {
        var link = new RefLink<TextRole> { ScreenInstallerId = 12, Screen = ScreenType.Home, WindowIndex = 1, Role = TextRole.Title };
        link.Path.AddRange([PathItem.To(InnerRefRole.Profile), PathItem.To(ContainerRole.Items, 2), PathItem.To(ScrollerRole.Items, 40)]);
        var text = link.Serialize();
        Assert.Equal(
            "Installer[12]->ScreenType.Home[1]->Path[InnerRef|InnerRefRole.Profile]->Path[Container|ContainerRole.Items/2]->" +
            "Path[Scroller|ScrollerRole.Items/40]->TextRole.Title",
            text);
        // The spaces around the text must not disturb its first and last part.
        var read = RefLink<TextRole>.Parse($" {text} ")!;
        Assert.Equal((12, ScreenType.Home, 1, TextRole.Title), (read.ScreenInstallerId, read.Screen, read.WindowIndex, read.Role));
        Assert.Equal(link.Path, read.Path);
    }

    /// <summary>
    /// In the first case the index x gives int.MinValue, and neither the empty path item nor the
    /// container item without an index gets into the path. In the second, the index 2 survives
    /// although the name of its screen is unknown.
    /// </summary>
    [Theory]
    [InlineData("ScreenType.Home[x]->Path[]->Path[Container|ContainerRole.Items]->ButtonRole.Ok", ScreenType.Home, int.MinValue, ButtonRole.Ok)]
    [InlineData("rubbish->ScreenType.Nowhere[2]->ButtonRole.Nothing", ScreenType.Undefined, 2, ButtonRole.Unknown)]
    public void Unreadable_parts_of_a_link_keep_their_default_values(string text, ScreenType screen, int window, ButtonRole role)
    {
        var link = RefLink<ButtonRole>.Parse(text)!;
        Assert.Equal((0, screen, window, role, 0), (link.ScreenInstallerId, link.Screen, link.WindowIndex, link.Role, link.Path.Count));
        Assert.Null(RefLink<ButtonRole>.Parse(""));
    }

    [Theory]
    [InlineData(false, false, "", "", true, true)]
    [InlineData(false, false, "a", "", false, true)]
    [InlineData(true, false, "a", "", true, true)]
    [InlineData(true, false, "", "", false, false)]
    [InlineData(true, false, "b", "", false, false)]
    [InlineData(false, true, "", "x", true, true)]
    [InlineData(false, true, "", "", false, false)]
    [InlineData(false, false, "", "x", false, true)]
    public void Selectors_compare_all_parts_of_a_report_but_only_the_requested_parts_of_a_click(
        bool withId, bool withTag, string id, string tag, bool matchesReport, bool matchesClick)
    {
        // With both flags off, a report with the id "a" fails because an empty id is expected
        // there, while a click with the same id matches.
        var selector = new ButtonSelector
        {
            Screen = ScreenType.Home, Role = ButtonRole.Ok, WithId = withId, Id = "a", WithTag = withTag, Tag = "x",
        };
        Assert.Equal(matchesReport, selector.Match(ScreenType.Home, ButtonRole.Ok, id, tag));
        // The tag under test comes second in the click's list, so comparing just the first tag
        // would fail.
        Assert.Equal(matchesClick, selector.Match(new ClickInfo(ScreenType.Home, ButtonRole.Ok, id, ["y", tag])));
        Assert.False(selector.Match(new ClickInfo(ScreenType.Deck, ButtonRole.Ok, id, ["y", tag])));
    }
}
