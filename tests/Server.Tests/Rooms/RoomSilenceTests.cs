using Kesh.Core.Rooms;
using Kesh.Testing;

namespace Kesh.Server.Rooms;

/// <summary>Tests when a silent connection counts as lost.</summary>
/// <remarks>
/// Silence is measured in real time, and a machine that pauses receives nothing. If a test fails after such a pause, it
/// is repeated.
/// </remarks>
public sealed class RoomSilenceTests : RoomFixture
{
    private const int Silence = 1500;
    private const int MaxAttempts = 20;

    /// <summary>
    /// Longest pause of the machine after which a failure still counts, in milliseconds. After a longer pause, a failed
    /// test is repeated.
    /// </summary>
    private const int LongestStandstill = Silence / 10;

    private readonly UdpRelay _relay;
    private readonly int _attempt;

    public RoomSilenceTests()
        : this(attempt: 1)
    {
    }

    private RoomSilenceTests(int attempt)
        : base(Silence)
    {
        _attempt = attempt;
        _relay = new UdpRelay(Server.Port);
    }

    public override void Dispose()
    {
        base.Dispose();
        _relay.Dispose();
    }

    [Theory]
    [InlineData(3)]
    [InlineData(100, Explicit = true)]
    public void Short_interruptions_lose_no_events(int cuts) => Try(rooms =>
    {
        var (anna, ben) = (rooms.Enter(1001), rooms.Enter(1002, port: rooms._relay.Port));
        ben.Take();
        for (var i = 0; i < cuts; i++)
        {
            rooms._relay.IsCut = true;
            anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
            rooms.StepSeconds((0.1 + (Random.Shared.NextDouble() * 0.4)) * Silence / 1000);
            rooms._relay.IsCut = false;
            rooms.Until(() => ben.Heard.Count > i);

            // Between two interruptions, both ends must receive something. Otherwise, the server would take them for a
            // single long one.
            rooms.StepSeconds(0.2);
        }

        Assert.Equal([.. Enumerable.Range(0, cuts).Select(static i => $"150:{i}*")], ben.Heard);
    });

    [Fact]
    public void After_a_long_silence_both_ends_treat_the_connection_as_lost() => Try(static rooms =>
    {
        var (ben, anna) = (rooms.Enter(1002, port: rooms._relay.Port), rooms.Enter(1001));
        rooms.Until(() => ben.Client.Players.Count == 2);
        anna.Take();
        ben.Take();
        rooms._relay.IsCut = true;
        rooms.Until(() => anna.Heard.Count == 2 && ben.Heard.Count == 1);
        Assert.Equal(["1002 went: 1001*", "1001 leads"], anna.Heard);
        Assert.Equal(["ClientTimeout"], ben.Heard);
        Assert.Equal((false, false), (ben.Client.IsConnected, ben.Client.InRoom));
    });

    private void Try(Action<RoomSilenceTests> test)
    {
        try
        {
            test(this);
        }
        catch (Exception) when (_attempt < MaxAttempts && LongestStep.TotalMilliseconds > LongestStandstill)
        {
            using var anew = new RoomSilenceTests(_attempt + 1);
            anew.Try(test);
        }
    }
}
