/*
 * Cuts one player's line for a chosen time and checks who notices it and what the games hear. The
 * 1500 ms passed to the fixture also set the length of the cuts and the expected bounds, so the
 * tests stay consistent when that number changes.
 */
using Kesh.Core.Rooms;

namespace Kesh.Server.Rooms;

/// <summary>Tests when a silent connection counts as lost.</summary>
public sealed class RoomSilenceTests() : RoomFixture(Silence)
{
    private const int Silence = 1500;

    [Fact]
    public void Short_interruptions_lose_no_events()
    {
        const int cuts = 100;
        var (anna, ben) = (Enter(1001), Enter(1002, isOnBadLine: true));
        ben.Take();
        for (var i = 0; i < cuts; i++)
        {
            BadLine.IsCut = true;
            anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
            // The cuts grow from 0.15 s for i = 0 to about 1.19 s for i = 99. They stay below the
            // 1.5 s of silence, so neither end may give up.
            StepSeconds((0.1 + (0.7 * i / cuts)) * Silence / 1000);
            BadLine.IsCut = false;
            Until(() => ben.Heard.Count > i);

            // Between two interruptions, both ends must receive something. Otherwise, the server would take them for a
            // single long one.
            StepSeconds(0.2);
        }

        Assert.Equal([.. Enumerable.Range(0, cuts).Select(static i => $"150:{i}*")], ben.Heard);
    }

    [Fact]
    public void After_a_long_silence_both_ends_treat_the_connection_as_lost()
    {
        // Ben enters first and leads, so Anna hears two lines when he is lost.
        var (ben, anna) = (Enter(1002, isOnBadLine: true), Enter(1001));
        Until(() => ben.Client.Players.Count == 2);
        anna.Take();
        ben.Take();
        BadLine.IsCut = true;
        var start = Steps;
        Until(() => anna.Heard.Count == 2 && ben.Heard.Count == 1);
        // With 1500 ms, this allows 1200 to 1650 steps.
        Assert.InRange(Steps - start, Silence * 0.8, Silence * 1.1);
        Assert.Equal(["1002 went: 1001*", "1001 leads"], anna.Heard);
        Assert.Equal(["ClientTimeout"], ben.Heard);
        Assert.Equal((false, false), (ben.Client.IsConnected, ben.Client.InRoom));
    }

    [Fact]
    public void A_game_that_enters_no_room_is_disconnected_after_half_a_minute()
    {
        var (anna, ben) = (Enter(1001), Connect(1002));
        Until(() => ben.Heard.Contains("ready"));
        StepSeconds(29);
        Assert.True(ben.Client.IsConnected);
        StepSeconds(2);
        Assert.Equal((true, false), (anna.Client.IsConnected, ben.Client.IsConnected));
    }
}
