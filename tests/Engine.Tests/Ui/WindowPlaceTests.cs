/*
 * Checks where the game's window opens, given the place saved last time and the screens present
 * now. WindowPlace.Write turns a place into text, and WindowPlace.Choose reads it back and fits it
 * to the screens, or picks a first place if the text is empty or unusable. Sizes depend on the
 * scale of a screen, which ScaledArea.FindScale derives from its density.
 */
using System.Drawing;
using Kesh.Engine.Ui;
using Xunit;

namespace Kesh.Engine.Tests.Ui;

public sealed class WindowPlaceTests
{
    /// <summary>
    /// Main begins 30 pixels below the top, and Second is lower than Main, so a window across both
    /// can fit one and stick out of the other. Dense lies where Second does, but has two pixels to
    /// a point.
    /// </summary>
    private static readonly ScaledArea Main = new(new Rectangle(0, 30, 1920, 1050));
    private static readonly ScaledArea Second = new(new Rectangle(1920, 0, 1366, 768));
    private static readonly ScaledArea Dense = new(new Rectangle(1920, 0, 3840, 2100), 2f);

    /// <summary>
    /// A strip of 40 points stays free at the top. On a screen wider than high the window is 16:9
    /// and at most 1600 x 900 points: 728 - 40 = 688 high gives 688 * 16 / 9 = 1223 wide. Otherwise
    /// it has the shape 750:1334 and is at most 1000 points high, so 1000 x 1000 gives 960 * 750 /
    /// 1334 = 539. If too little height is left for that, as with 820 points, it is 16:9 again.
    /// </summary>
    [Theory]
    [InlineData(1366, 728, 1223, 688)]
    [InlineData(1280, 1000, 1280, 720)]
    [InlineData(1920, 1040, 1600, 900)]
    [InlineData(2560, 1400, 1600, 900)]
    [InlineData(1600, 860, 1457, 820)]
    [InlineData(1080, 1880, 562, 1000)]
    [InlineData(1000, 1000, 539, 960)]
    [InlineData(800, 860, 800, 450)]
    [InlineData(1366, 728, 1205, 678, 1.25f)]
    [InlineData(1920, 1040, 1706, 960, 2f)]
    [InlineData(3840, 2080, 3200, 1800, 2f)]
    [InlineData(2160, 3760, 1124, 2000, 2f)]
    [InlineData(1080, 1600, 1080, 607, 2f)] // too low for a readable window in portrait
    public void A_first_window_fits_its_screen(int width, int height, int expectedWidth, int expectedHeight, float scale = 1f)
    {
        var screen = new Rectangle(100, 50, width, height);
        var place = WindowPlace.Choose("", [new ScaledArea(screen, scale), Main]);
        Assert.Equal((new Size(expectedWidth, expectedHeight), scale), (place.Area.Size, place.Scale));
        Assert.True(screen.Contains(place.Area) && place.Area.Y >= screen.Y + (40 * scale), $"{place} isn't on {screen}");
    }

    [Fact]
    public void A_window_opens_where_the_player_left_it()
    {
        var left = new ScaledArea(new Rectangle(2000, 60, 900, 600));
        Assert.Equal(left, WindowPlace.Choose(WindowPlace.Write(left), [Main, Second]));
        // Without the second screen the saved place can't be seen, so the window opens as if
        // nothing had been saved.
        Assert.Equal(WindowPlace.Choose("", [Main]), WindowPlace.Choose(WindowPlace.Write(left), [Main]));
    }

    [Theory]
    [InlineData(1f, "100 -20 900 600")] // earlier versions can read this
    [InlineData(1.25f, "100 -20 900 600 1.25")]
    public void A_window_place_contains_the_scale_only_if_there_is_one(float scale, string expected) =>
        Assert.Equal(expected, WindowPlace.Write(new ScaledArea(new Rectangle(100, -20, 900, 600), scale)));

    /// <summary>
    /// Earlier versions stored no scale. Their windows had as many pixels on a dense screen as on an ordinary one, and
    /// Windows stretched them together with their distance from the screen's edges.
    /// </summary>
    [Theory]
    [InlineData("2920 500 900 600", 2470, 200, 1800, 1200)]
    [InlineData("2920 300 900 600", 3920, 600, 1800, 1200, true)]
    [InlineData("2920 500 900 600 1", 2470, 200, 1800, 1200, true)]
    [InlineData("2920 500 900 600 2", 2920, 500, 900, 600, true)]
    [InlineData("2920 500 900 600 4", 3145, 650, 450, 300)]
    [InlineData("1930 10 3000 1900", 1920, 80, 3840, 2020)] // would be larger than the screen
    [InlineData("5000 1900 900 600", 3960, 900, 1800, 1200)] // would extend beyond the screen's edges
    [InlineData("100 100 900 600", 100, 100, 900, 600)] // on the ordinary screen
    public void A_window_keeps_its_size_in_points_if_the_scale_has_changed(
        string kept, int x, int y, int width, int height, bool wasStretched = false) =>
        Assert.Equal(new Rectangle(x, y, width, height), WindowPlace.Choose(kept, [Main, Dense], wasStretched).Area);

    /// <summary>
    /// The window keeps its size and moves just as far as needed, here to 1920 - 900 = 1020 or 1080
    /// - 600 = 480.
    /// </summary>
    [Theory]
    [InlineData("1200 400 900 600", 1020, 400)]
    [InlineData("-300 400 900 600", 0, 400)]
    [InlineData("100 900 900 600", 100, 480)]
    [InlineData("1500 300 900 600", 1020, 300)] // extends below the second screen
    [InlineData("1500 100 900 600", 1500, 100)] // both screens together show all of it
    public void A_window_that_is_partly_outside_the_screens_moves_onto_one_of_them(string kept, int x, int y) =>
        Assert.Equal(new Rectangle(x, y, 900, 600), WindowPlace.Choose(kept, [Main, Second]).Area);

    /// <summary>
    /// A place needs four whole numbers and at most one scale, which a trailing space leaves empty.
    /// The last cases can be read, but the window fits no screen or shows too little of itself,
    /// such as 50 pixels at -850.
    /// </summary>
    [Theory]
    [InlineData("100 100 900")]
    [InlineData("100 100 900 600 1 1")]
    [InlineData("100 100 900 600 0")]
    [InlineData("100 100 900 600 NaN")]
    [InlineData("100 100 900 600 ")]
    [InlineData("100 100 900 wide")]
    [InlineData("100 100 0 600")]
    [InlineData("100 100 99999999999 600")]
    [InlineData("-2147483648 100 2147483647 600")]
    [InlineData("100 100 1900 1200")] // taller than both screens
    [InlineData("100 -300 900 600")] // its title bar can't be reached
    [InlineData("-850 100 900 600")]
    public void An_unusable_saved_window_place_is_ignored(string kept) =>
        Assert.Equal(WindowPlace.Choose("", [Main, Second]), WindowPlace.Choose(kept, [Main, Second]));

    /// <summary>
    /// The scale is the density divided by 96, held between 1 and 4: 120 gives 1.25, and 9600 would
    /// give 100 but counts as 4. Text that is no number gives 1.
    /// </summary>
    [Theory]
    [InlineData("96", 1f)]
    [InlineData("120.0", 1.25f)]
    [InlineData("192", 2f)]
    [InlineData("9600", 4f)]
    [InlineData("72", 1f)]
    [InlineData("0", 1f)]
    [InlineData("-192", 1f)]
    [InlineData("NaN", 1f)]
    [InlineData("abc", 1f)]
    [InlineData("", 1f)]
    [InlineData(null, 1f)]
    public void A_senseless_density_counts_as_an_ordinary_screen(string? density, float scale) =>
        Assert.Equal(scale, ScaledArea.FindScale(density));
}
