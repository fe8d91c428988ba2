using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class RoundPatienceTests : IDisposable
{
    private readonly MatchFixture _match = new();

    public void Dispose() => _match.Dispose();

    /// <summary>
    /// The master never ends the preparation. If it still answers pings, the game gives up on it 15 seconds after the
    /// planned end. If it doesn't, its message may just be late, so the game waits 30 seconds longer.
    /// </summary>
    [Theory]
    [InlineData(true, 15f)]
    [InlineData(false, 45f)]
    public void A_master_isnt_given_up_while_its_message_may_still_be_on_its_way(bool answers, float grace)
    {
        _match.EnterBattle();
        using var patience = new RoundPatience(_match.Context, _match.Teams, _match.State, _match.Reveal);
        patience.Initialize();
        Streams.Raise(NetGlobalEvent.RoundStarted, PlayerStartRoundData.Create(_match.Teams.Self, 0));
        _match.Step(2);
        _match.Room.Disconnect();

        var seconds = 0f;
        for (; !patience.IsOver(_match.Loop.Clock) && seconds < 200f; seconds += 0.1f)
        {
            _match.Context.MasterHeardUntil = answers ? _match.Loop.Clock.RealTime : 0.0;
            _match.Step(seconds: 0.1);
        }

        Assert.Equal(_match.Context.Rules.GetPrepareDuration(0) + grace, seconds, 0.5f);
    }
}
