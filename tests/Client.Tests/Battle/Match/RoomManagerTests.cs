/*
 * Checks how the room managers bring a player into a battle's room, out of it again, or into a bot
 * fight instead. Each test starts a manager on its own MatchFixture, moves time forward with Step,
 * and reads the outcome from the fixture's room or from events raised on Streams. The duel manager
 * belongs to the fixture, while the coop tests build their own over the same room, gate and time
 * and drive it by calling Tick.
 */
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
        // Streams is reached statically, so a subscription left open would keep counting for an
        // instance whose test is over.
        _subscription.Dispose();
        _match.Dispose();
    }

    [Fact]
    public void A_restarted_battle_is_in_its_room_at_once_and_loads_no_scene()
    {
        _match.Manager.StartOffline(_match.RoomInfo);
        Assert.Equal((1, true), (_loads, _match.Room.InRoom));
        // Sorted first, so that the test depends on which groups are joined and not on the order
        // in which the room lists them.
        Assert.Equal([1, 4], _match.Room.InterestGroups.Order().Select(group => (int)group));

        _match.RoomInfo.IsRestart = true;
        _match.Manager.StartOffline(_match.RoomInfo);
        // The count stays at 1 because a start with IsRestart must not raise LoadCoreGameplay
        // again. No Step comes before this check, so the room has to be entered within the call
        // itself.
        Assert.Equal((1, true), (_loads, _match.Room.InRoom));
    }

    [Fact]
    public void Stopping_leaves_the_room_and_can_safely_be_repeated()
    {
        _match.Manager.StartOffline(_match.RoomInfo);
        var stopped = _match.Manager.Stop();
        // The room is already left when Stop returns, but its task is only expected to be complete
        // after a step.
        Assert.False(_match.Room.InRoom || _match.Room.OfflineMode);
        _match.Step();
        Assert.True(stopped.IsCompletedSuccessfully);
        stopped = _match.Manager.Stop();
        _match.Step();
        Assert.True(stopped.IsCompletedSuccessfully);
    }

    [Fact]
    public void A_player_who_cant_reach_the_rooms_gets_a_bot_and_one_who_loses_the_room_is_told_so()
    {
        var (causes, bots) = (new List<DisconnectCause>(), 0);
        using var disconnected = Streams.Subscribe<DisconnectCause>(UiEvent.PhotonDisconnected, causes.Add);
        using var botFights = Streams.Subscribe<Content.FightMode>(UiEvent.StartBotFight, _ => bots++);
        _match.Manager.StartOnline(_match.RoomInfo);
        _match.Step(3);
        Assert.Equal((0, 1), (causes.Count, bots));

        // Reports the join by hand. A disconnect now means a lost room, so its cause is raised and
        // no second bot fight starts.
        _match.Manager.OnJoinedRoom();
        _match.Manager.OnDisconnected(DisconnectCause.ClientTimeout);
        _match.Step(3);
        Assert.Equal([DisconnectCause.ClientTimeout], causes);
        Assert.Equal(1, bots);
    }

    [Fact]
    public void A_player_who_cant_join_a_room_gets_a_bot_after_the_last_attempt()
    {
        var bots = 0;
        using var subscription = Streams.Subscribe<Content.FightMode>(UiEvent.StartBotFight, _ => bots++);
        _match.Manager.StartOffline(_match.RoomInfo);
        _match.Room.JoinRoom("full");
        _match.Step(40);
        Assert.Equal(0, bots);
        // The attempts fail over many steps: none has led to a bot after 40, exactly one bot fight
        // has begun after 80, and 80 more steps must not start another.
        _match.Step(40);
        Assert.Equal(1, bots);
        _match.Step(80);
        Assert.Equal(1, bots);
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void A_player_who_joins_a_duel_gets_a_bot_if_the_battles_scene_isnt_announced_in_time(bool isSceneLoaded, int expectedBots)
    {
        var bots = 0;
        using var subscription = Streams.Subscribe<Content.FightMode>(UiEvent.StartBotFight, _ => bots++);
        _match.Manager.OnJoinedRoom();
        // Stops one second short of the limit. The 3 seconds below end 2 seconds past it, so
        // rounding in the steps of 0.1 seconds can't decide the result.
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
    public void Bots_take_the_empty_seats_of_a_coop_battle_after_half_of_the_waiting_time()
    {
        using var coop = new CoopPhotonManager(_match.Storage, _match.User, new(), _match.Time, _match.Gate, _match.Room);
        coop.Initialize();
        var room = EsrvRoomInfo.CreateForCoopWithBot(
            _match.User, [new RoomPlayerInfo { Order = 1, UserId = 5 }, new() { TeamId = 1 }, new() { TeamId = 1, Order = 1 }]);
        coop.StartOffline(room);
        for (var second = 0; second < 2 * _match.Storage.GameSettings.RoomWaitingTime; second++)
        {
            // Checked before each second is played: a scene load that shows up while less than
            // half of the waiting time has passed fails the test.
            Assert.True(_loads == 0 || second >= _match.Storage.GameSettings.RoomWaitingTime / 2);
            _match.Step(10, seconds: 0.1);
            for (var tick = 0; tick < 10; tick++)
            {
                coop.Tick();
            }
        }

        // User 5 never joins, so only one living player is counted at the end, although the seat
        // keeps its user id.
        Assert.Equal((1, 1, true), (_loads, room.AlivePlayersCount, _match.Room.InRoom));
        Assert.Equal([MatchFixture.UserId, 5, 2147482647, 2147482648], room.Players.Select(seat => seat.UserId));
    }

    [Fact]
    public void A_coop_battle_that_continues_alone_keeps_its_seats_and_waits_for_no_players()
    {
        using var coop = new CoopPhotonManager(_match.Storage, _match.User, new(), _match.Time, _match.Gate, _match.Room);
        coop.Initialize();
        var room = EsrvRoomInfo.CreateForCoopWithBot(
            _match.User, [new RoomPlayerInfo { Order = 1, UserId = 5 }, new() { TeamId = 1, BotId = 1 }, new() { TeamId = 1, Order = 1, BotId = 1 }]);
        room.IsRestart = true;
        coop.StartOffline(room);
        // Steps of 0.1 seconds, so 20 times the waiting time in ticks is twice the waiting time in
        // seconds.
        for (var tick = 0; tick < 20 * _match.Storage.GameSettings.RoomWaitingTime; tick++)
        {
            _match.Step(seconds: 0.1);
            coop.Tick();
        }

        // User 5 is absent here too, but after a restart the seat still counts as alive, which
        // gives 2 instead of the 1 in the test above.
        Assert.Equal((2, true), (room.AlivePlayersCount, _match.Room.InRoom));
    }

    [Fact]
    public void The_battles_clock_stays_exact_to_the_millisecond_for_hours()
    {
        _match.Step(1, seconds: 50_000.001);
        _match.Time.SyncOffline();
        _match.Step(1, seconds: 0.0165);
        // 50,000.001 + 0.0165 seconds are 50,000,017.5 milliseconds, so the fraction is dropped
        // and not rounded up. Seconds in a float would fail here, because near 50,000 neighbouring
        // floats are about 4 milliseconds apart.
        Assert.Equal(50_000_017, _match.Time.Timestamp);
        _match.Time.Reset();
        _match.Room.StartOfflineMode();
        _match.Time.Sync();
        Assert.Equal(1, _match.Time.Timestamp);
    }
}
