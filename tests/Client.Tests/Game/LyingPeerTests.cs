using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation;
using Kesh.Client.Tests.Battle.Match;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Tests.Game;

/// <summary>A room's master sends false messages. They may spoil the battle, but the game must keep working.</summary>
public sealed class LyingPeerTests : GameFixture
{
    private const int Battles = 12;
    private const int Lies = 60;

    private readonly Random _random = new(7);

    [Fact]
    public void False_messages_from_a_master_dont_break_the_game()
    {
        StartAtHome();
        var (room, manager) = (Get<IRoomClient>(), Get<DuelPhotonManager>());
        var heard = new Listener(room.Payloads);
        for (var battle = 0; battle < Battles; battle++)
        {
            Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
            room.AddCallbackTarget(heard);
            Until(
                () => Project.AppContext.AppPhase.Value == AppPhase.Battle && Get<BattleContext>().BattlePhase.Value == BattlePhase.RoundPreparation,
                "the battle");
            StepSeconds(1f);
            for (var lie = 0; lie < Lies && Project.AppContext.AppPhase.Value == AppPhase.Battle; lie++)
            {
                // Messages with a high round number are left out. The game would believe them, because a battle without
                // other people may have any number of rounds.
                var (code, bytes) = heard.Messages[_random.Next(heard.Messages.Count)];
                if (room.Payloads.TryDecode(Twist(bytes), out var content)
                    && content is not (PlayerStartRoundData { RoundIndex: > 6 } or ResetSharedStateData { SharedState.RoundIndex: > 6 }))
                {
                    manager.OnEvent(new RoomMessage(code, content, "liar", IsFromMaster: true));
                }

                Step(_random.Next(1, 20));
            }

            Streams.Raise(UiEvent.FightModeReturnToBase);
            WaitFor(ScreenType.Home);
        }

        Assert.DoesNotContain(Errors, static error => error.Contains("failed", StringComparison.Ordinal));
    }

    /// <summary>Changes up to three random bytes, but never the first one.</summary>
    private byte[] Twist(byte[] bytes)
    {
        byte[] twisted = [.. bytes];
        for (var i = _random.Next(1, 4); i > 0 && twisted.Length > 1; i--)
        {
            twisted[_random.Next(1, twisted.Length)] = (byte)_random.Next(256);
        }

        return twisted;
    }

    /// <summary>Collects messages to falsify: samples, and all that arrive from the room.</summary>
    private sealed class Listener(RoomPayloads payloads) : IRoomEvents
    {
        public List<(byte Code, byte[] Bytes)> Messages { get; } =
        [
            .. MessageTests.Samples.Select(sample =>
                (CustomPhotonTypesProvider.Records.First(record => record.Value == sample.GetType()).Key, payloads.Encode(sample)))
        ];

        public void OnEvent(RoomMessage message) => Messages.Add((message.Code, payloads.Encode(message.Content)));
    }
}
