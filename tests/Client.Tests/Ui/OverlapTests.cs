/*
 * Shows one small element holding several texts and expects OverlapCheck to report a single pair,
 * the two whose letters collide in the top left corner.
 */
using Kesh.Client.Ui.Tools;

namespace Kesh.Client.Tests.Ui;

public sealed class OverlapTests : ScreenFixture
{
    [Fact]
    public void The_check_finds_texts_that_cover_each_other_where_no_mask_cuts_them_off()
    {
        // The mask cuts the 300-wide line off at 60, before the neighbour that starts at 62. The
        // text made of one space shares its place with "Beside it" and must not count either.
        var shown = Show("""
            <item size="400 200">
              <text at="top-left" size="200 40" text="Health" align="left"/>
              <text at="top-left 20 0" size="200 40" text="1,433" align="left"/>
              <text at="top-right" size="200 40" text="Far" align="right"/>
              <panel at="bottom-left" size="60 40" mask="true"><text at="left" size="300 40" text="A long line" align="left" wraps="false"/></panel>
              <text at="bottom-left 62 0" size="200 40" text="Beside it" align="left"/>
              <text at="bottom-left 62 0" size="200 40" text=" " align="left"/>
            </item>
            """);
        Step();
        Assert.Equal([("Health", "1,433")], OverlapCheck.Find(shown).Select(static overlap => (overlap.One.Text, overlap.Other.Text)));
    }
}
