using System.Numerics;
using Kesh.Client.Ui;
using Kesh.Client.Ui.Layout;
using Kesh.Client.Ui.Style;
using Kesh.Client.Ui.Views;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tweens;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Ui;

/// <summary>Tests small components and helpers of the user interface.</summary>
public class PieceTests : ScreenFixture
{
    private static readonly TexturePage Page = new(100, 100);

    [Fact]
    public void A_pattern_repeats_its_pictures_and_cuts_them_at_the_border()
    {
        // Creates a picture that fills half of the page: the left half if x is 0, the right half if it is 0.5.
        Sprite Picture(string name, float x) => new()
        {
            Name = name, Size = new Vector2(50, 100), Page = Page, UvMin = new Vector2(x, 1), UvMax = new Vector2(x + 0.5f, 0),
        };
        var rect = UiRect.Create("pattern", Canvas).Place(At.BottomLeft, new Vector2(250, 100));
        rect.Node.Add(new UIPattern { Pictures = [Picture("a", 0), Picture("b", 0.5f)], CellSize = new Vector2(100) });
        Step();
        var quads = Stage.DrawList.Vertices.ToArray().Chunk(4).Select(quad => (quad[0].Position.X, quad[2].Position.X, quad[0].Uv.X, quad[2].Uv.X));

        // The element shows the first picture, the second one, and the left half of the first one again.
        Assert.Equal([(0f, 100f, 0f, 0.5f), (100f, 200f, 0.5f, 1f), (200f, 250f, 0f, 0.25f)], quads);
    }

    [Fact]
    public void The_edges_of_an_element_follow_the_size_of_its_parent()
    {
        var node = Show(
            """<item><panel at="center" size="400 200" id="p"><panel id="box" at="center" size="10 10" border="left -180 bottom -90"/></panel></item>""");
        var box = node.Find("p/box")!.Rect!;
        Assert.NotNull(box.Node.Get<ContentBorderConstraint>());
        Assert.Equal(new Vector2(20, 10), box.OffsetMin);
        node.Find("p")!.Rect!.Size = new Vector2(600, 200);
        Assert.Equal(new Vector2(120, 10), box.OffsetMin);
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(-1240, false)]
    [InlineData(-1233, true)]
    [InlineData(50, true)]
    [InlineData(101, false)]
    public void An_element_outside_its_visible_band_isnt_drawn(float y, bool isVisible)
    {
        // The mask leaves a visible band, from the window's lower edge to 100 pixels below its upper edge. The element
        // is 100 pixels high and is drawn only if a part of it is in this band.
        var node = Show($"""<item><panel id="box" at="top 0 {y - 100}" size="100 100" fast-mask="100 0"/></item>""");
        Step();
        Assert.Equal(isVisible ? 1f : 0f, node.Find("box")!.Get<AlphaGroup>()!.Alpha);
    }

    [Fact]
    public void A_stopped_tween_restores_the_value_from_before_its_start()
    {
        var value = 5f;
        Tween? tween = Tween.To(() => value, v => value = v, 9f, 1f);
        Step(20);
        Assert.NotEqual(5f, value);
        UiUtils.StopTweener(ref tween);
        Step(2);
        Assert.Equal((5f, null), (value, tween));
    }

    [Fact]
    public void Tags_in_the_names_of_players_are_shown_as_text()
    {
        var label = Show("<item><text id='t' at='center' size='700 50' font='h1'/></item>").Find("t")!.Get<Label>()!;
        label.Text = "<b>x</b>";
        Step();
        var withTags = Stage.DrawList.QuadCount;
        label.Text = PlayerText.Literal("<b>x</b>");
        Step();
        Assert.Equal((1, 8), (withTags, Stage.DrawList.QuadCount));
    }
}
