using Kesh.Client.Battle.Match.Rooms;
using Kesh.Core.Events;
using Kesh.Core.Rooms;

namespace Kesh.Client.Tests.Battle.Match;

public sealed class RoomManagerTests : IDisposable
{
    private readonly MatchFixture _match = new();
    private readonly IDisposable _subscription;
    private int _loads;

    public RoomManagerTests() => _subscription = Streams.Subscribe(UiEvent.LoadCoreGameplay, () => _loads++);

    public void Dispose()
    {
        _subscription.Dispose();
        _match.Dispose();
    }

    [Fact]
    public void ARestartIsInItsRoomAtOnceAndLoadsNothing()
    {
        _match.Manager.StartOffline(_match.RoomInfo);
        Assert.Equal((1, true), (_loads, _match.Room.InRoom));
        Assert.Equal([1, 4], _match.Room.InterestGroups.Order().Select(group => (int)group));

        _match.RoomInfo.IsRestart = true;
        _match.Manager.StartOffline(_match.RoomInfo);
        Assert.Equal((1, true), (_loads, _match.Room.InRoom));
    }

    [Fact]
    public void StoppingLeavesTheRoomAndIsSafeTwice()
    {
        _match.Manager.StartOffline(_match.RoomInfo);
        var stopped = _match.Manager.Stop();
        Assert.False(_match.Room.InRoom || _match.Room.OfflineMode);
        _match.Step();
        Assert.True(stopped.IsCompletedSuccessfully);
        stopped = _match.Manager.Stop();
        _match.Step();
        Assert.True(stopped.IsCompletedSuccessfully);
    }

    [Fact]
    public void WhoCannotReachTheRoomsFightsABotAndWhoIsThrownOutIsTold()
    {
        var (causes, bots) = (new List<DisconnectCause>(), 0);
        using var disconnected = Streams.Subscribe<DisconnectCause>(UiEvent.PhotonDisconnected, causes.Add);
        using var botFights = Streams.Subscribe<Content.FightMode>(UiEvent.StartBotFight, _ => bots++);
        _match.Manager.StartOnline(_match.RoomInfo);
        _match.Step(3);
        Assert.Equal((0, 1), (causes.Count, bots));

        _match.Manager.OnJoinedRoom();
        _match.Manager.OnDisconnected(DisconnectCause.ClientTimeout);
        _match.Step(3);
        Assert.Equal([DisconnectCause.ClientTimeout], causes);
        Assert.Equal(1, bots);
    }

    [Fact]
    public void WhoGetsIntoNoRoomFightsABotAfterTheLastAttempt()
    {
        var bots = 0;
        using var subscription = Streams.Subscribe<Content.FightMode>(UiEvent.StartBotFight, _ => bots++);
        _match.Manager.StartOffline(_match.RoomInfo);
        _match.Room.JoinRoom("full");
        _match.Step(40);
        Assert.Equal(0, bots);
        _match.Step(40);
        Assert.Equal(1, bots);
        _match.Step(80);
        Assert.Equal(1, bots);
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void WhoJoinsADuelWaitsForItsSceneNoLongerThanItsCreator(bool isSceneLoaded, int expectedBots)
    {
        var bots = 0;
        using var subscription = Streams.Subscribe<Content.FightMode>(UiEvent.StartBotFight, _ => bots++);
        _match.Manager.OnJoinedRoom();
        Wait(_match.Storage.GameSettings.RoomWaitingTime - 1);
        Assert.Equal(0, bots);
        if (isSceneLoaded)
        {
            _match.Manager.OnRoomPropertiesUpdate(new Dictionary<string, object> { [RoomProperties.Scene] = "Battle" });
        }

        Wait(3);
        Assert.Equal(expectedBots, bots);

        void Wait(float seconds)
        {
            for (var tick = 0; tick < seconds * 10; tick++)
            {
                _match.Step(seconds: 0.1);
                _match.Manager.Tick();
            }
        }
    }

    [Fact]
    public void AfterHalfTheWaitBotsTakeTheEmptySeatsOfACoopFight()
    {
        using var coop = new CoopPhotonManager(_match.Storage, _match.User, new(), _match.Time, _match.Gate, _match.Room);
        coop.Initialize();
        var room = EsrvRoomInfo.CreateForCoopWithBot(
            _match.User, [new RoomPlayerInfo { Order = 1, UserId = 5 }, new() { TeamId = 1 }, new() { TeamId = 1, Order = 1 }]);
        coop.StartOffline(room);
        for (var second = 0; second < 2 * _match.Storage.GameSettings.RoomWaitingTime; second++)
        {
            Assert.True(_loads == 0 || second >= _match.Storage.GameSettings.RoomWaitingTime / 2);
            _match.Step(10, seconds: 0.1);
            for (var tick = 0; tick < 10; tick++)
            {
                coop.Tick();
            }
        }

        Assert.Equal((1, 1, true), (_loads, room.AlivePlayersCount, _match.Room.InRoom));
        Assert.Equal([MatchFixture.UserId, 5, 2147482647, 2147482648], room.Players.Select(seat => seat.UserId));
    }

    [Fact]
    public void ACoopFightThatGoesOnAloneWaitsForNobody()
    {
        using var coop = new CoopPhotonManager(_match.Storage, _match.User, new(), _match.Time, _match.Gate, _match.Room);
        coop.Initialize();
        var room = EsrvRoomInfo.CreateForCoopWithBot(
            _match.User, [new RoomPlayerInfo { Order = 1, UserId = 5 }, new() { TeamId = 1, BotId = 1 }, new() { TeamId = 1, Order = 1, BotId = 1 }]);
        room.IsRestart = true;
        coop.StartOffline(room);
        for (var tick = 0; tick < 20 * _match.Storage.GameSettings.RoomWaitingTime; tick++)
        {
            _match.Step(seconds: 0.1);
            coop.Tick();
        }

        Assert.Equal((2, true), (room.AlivePlayersCount, _match.Room.InRoom));
    }

    [Fact]
    public void TheBattleClockKeepsItsMillisecondsForHours()
    {
        _match.Step(1, seconds: 50_000.001);
        _match.Time.SyncOffline();
        _match.Step(1, seconds: 0.0165);
        Assert.Equal(50_000_017, _match.Time.Timestamp);
        _match.Time.Reset();
        _match.Room.StartOfflineMode();
        _match.Time.Sync();
        Assert.Equal(1, _match.Time.Timestamp);
    }
}
