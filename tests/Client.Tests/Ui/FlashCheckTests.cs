using Kesh.Client.Ui.Tools;

namespace Kesh.Client.Tests.Ui;

/// <summary>
/// Each frame is given by one letter: d for a dark window, b for a bright one, m for one in between, and p for a dark
/// window with a bright popup on a quarter of it.
/// </summary>
public sealed class FlashCheckTests
{
    [Theory]
    [InlineData("a bright frame between dark ones", "dddbddd", "3-4")]
    [InlineData("a darkness that fades and is back at once", "dddmbbbddd", "3-7")]
    [InlineData("a popup that is visible for two frames", "dddppddd", "3-5")]
    [InlineData("two flashes", "ddbdddddbddd", "2-3 8-9")]
    [InlineData("two cuts within a moment", "dddmmbbbbb", "3-5")]
    [InlineData("a window that opens and stays", "dddpppppppp", "")]
    [InlineData("a single cut", "dddbbbbbbb", "")]
    [InlineData("a quick fade", "dddmbbbbbb", "")]
    [InlineData("a light that fades in and out", "ddmbbbbbbbbbbbbbbmdd", "2-18")]
    [InlineData("a still picture", "dddddd", "")]
    public void Large_parts_of_the_window_may_not_flash(string what, string film, string expected)
    {
        var flashes = FlashCheck.Find([.. film.Select(Paint)]);
        Assert.True(expected == string.Join(' ', flashes.Select(static flash => $"{flash.First}-{flash.End}")), what);
    }

    [Fact]
    public void A_window_may_look_as_before_after_more_than_a_second()
    {
        var film = $"dd{new string('b', 70)}dd";
        Assert.Empty(FlashCheck.Find([.. film.Select(Paint)]));
    }

    /// <summary>
    /// For example, a shadow fades, and a dark window opens when the player has seen what was below the shadow.
    /// </summary>
    [Theory]
    [InlineData("ddm", "mdd", 0)]
    [InlineData("ddm", "ddd", 1)]
    [InlineData("ddd", "mdd", 1)]
    public void A_window_may_be_bright_for_more_than_half_a_second_if_it_fades_before_and_after(string before, string after, int flashes)
    {
        var film = $"{before}{new string('b', 40)}{after}";
        Assert.Equal(flashes, FlashCheck.Find([.. film.Select(Paint)]).Count());
    }

    private static byte[] Paint(char frame) =>
        [.. Enumerable.Range(0, 16 * 9).Select(cell => (byte)(frame == 'b' || (frame == 'p' && cell % 4 == 0) ? 200 : frame == 'm' ? 110 : 40))];
}
