/*
 * Gives a SeasonTimer one remaining time after another and compares the text it leaves in the
 * view, with phrases simple enough to show the numbers as the timer passes them.
 */
using Kesh.Client.Records;
using Kesh.Client.Tests.Ui;
using Kesh.Client.Ui.Roles;
using Kesh.Core.Time;

namespace Kesh.Client.Tests.Records;

public sealed class SeasonTimerTests : ScreenFixture
{
    [Fact]
    public void The_countdown_of_a_season_changes_once_a_minute()
    {
        var view = ShowView("<item><text role='SeasonEndsTimer'/></item>");
        var timer = new SeasonTimer(view, new Phrases());

        var first = Show(new TimeSpan(0, 5, 7, 59));
        Assert.Equal("05 h 07 min", first);
        // Both times lie in the same minute, so the timer must leave the very same string in
        // place, not an equal new one. Seconds are cut off: 7:59 still reads 07.
        Assert.Same(first, Show(new TimeSpan(0, 5, 7, 1)));
        Assert.Equal("05 h 06 min", Show(new TimeSpan(0, 5, 6, 59)));
        Assert.Equal("12 d 03 h", Show(new TimeSpan(12, 3, 6, 59)));
        // Time that has run out counts as zero.
        Assert.Equal("00 h 00 min", Show(TimeSpan.FromSeconds(-5)));

        string? Show(TimeSpan left)
        {
            timer.Show(left);
            return view.GetText(TextRole.SeasonEndsTimer)!.Value;
        }
    }

    private sealed class Phrases : IPhrases
    {
        /// <summary>
        /// The placeholders ask for no format, so the leading zeros in "05 h 07 min" have to come
        /// from the timer.
        /// </summary>
        public string GetPhrase(string code) => code == "BattlePass_tmp_10" ? "{0} d {1} h" : "{0} h {1} min";
    }
}
