using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Core.Events;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class ConnectionTests : IDisposable
{
    private readonly MatchFixture _match = new();

    public void Dispose() => _match.Dispose();

    /// <summary>
    /// The room removes players who send too many messages. If the master answered every ping, another player could get
    /// it removed.
    /// </summary>
    [Fact]
    public void A_master_doesnt_answer_all_pings_of_a_player_who_sends_too_many()
    {
        _match.EnterBattle();
        using var controller = new ConnectionController(_match.Teams, _match.Storage, _match.Context, _match.Loop);
        controller.Initialize();
        var answers = 0;
        using var listening = Streams.Subscribe<PlayerPingAcceptData>(NetPlayerEvent.PingAccept, _ => answers++);
        Ask(1000);
        Assert.InRange(answers, 1, 20);
        var before = answers;
        _match.Step(1, seconds: 1.5);
        Ask(1);
        Assert.Equal(before + 1, answers);

        void Ask(int times)
        {
            for (var i = 0; i < times; i++)
            {
                Streams.Raise(NetMasterEvent.MasterPing, MasterPingData.Create(_match.Teams.Self, i));
            }

            // On a busy machine, it takes more than three frames until all pings and answers are handled.
            do
            {
                _match.Step(3);
            }
            while (!Streams.IsQueueEmpty());
        }
    }
}
