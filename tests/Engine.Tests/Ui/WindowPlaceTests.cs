using System.Drawing;
using Kesh.Engine.Ui;
using Xunit;

namespace Kesh.Engine.Tests.Ui;

public sealed class WindowPlaceTests
{
    private static readonly Rectangle Main = new(0, 30, 1920, 1050);
    private static readonly Rectangle Second = new(1920, 0, 1366, 768);

    [Theory]
    [InlineData(1366, 728, 1223, 688)]
    [InlineData(1280, 1000, 1280, 720)]
    [InlineData(1920, 1040, 1600, 900)]
    [InlineData(2560, 1400, 1600, 900)]
    [InlineData(1600, 860, 1457, 820)]
    [InlineData(1080, 1880, 562, 1000)]
    [InlineData(1000, 1000, 539, 960)]
    [InlineData(800, 860, 800, 450)]
    public void A_first_window_fits_its_screen(int width, int height, int expectedWidth, int expectedHeight)
    {
        var screen = new Rectangle(100, 50, width, height);
        var place = WindowPlace.Choose("", [screen, Main]);
        Assert.Equal(new Size(expectedWidth, expectedHeight), place.Size);
        Assert.True(screen.Contains(place) && place.Y >= screen.Y + 40, $"{place} isn't on {screen}");
    }

    [Fact]
    public void A_window_opens_where_the_player_left_it()
    {
        var left = new Rectangle(2000, 60, 900, 600);
        Assert.Equal(left, WindowPlace.Choose(WindowPlace.Write(left), [Main, Second]));
        Assert.Equal(WindowPlace.Choose("", [Main]), WindowPlace.Choose(WindowPlace.Write(left), [Main]));
    }

    [Theory]
    [InlineData("100 100 900")]
    [InlineData("100 100 900 600 1")]
    [InlineData("100 100 900 wide")]
    [InlineData("100 100 0 600")]
    [InlineData("100 100 99999999999 600")]
    [InlineData("-2147483648 100 2147483647 600")]
    [InlineData("100 100 1900 1200")] // taller than both screens
    [InlineData("100 -300 900 600")] // its title bar can't be reached
    [InlineData("-850 100 900 600")]
    public void An_unusable_saved_window_place_is_ignored(string kept) =>
        Assert.Equal(WindowPlace.Choose("", [Main, Second]), WindowPlace.Choose(kept, [Main, Second]));
}
