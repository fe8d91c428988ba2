using System.Net;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Net.Rooms;
using Kesh.Server.Rooms;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Players who gather in a co-op room on a simulated network. Player 1000 has the game's own room manager, the others
/// only a connection.
/// </summary>
public sealed class CoopRoomTests : IDisposable
{
    private readonly MatchFixture _match = new();
    private readonly SimulatedNetwork _network = new();
    private readonly SimulatedLine _line;
    private readonly RoomGuests _guests;
    private readonly RoomServer _server;
    private readonly NetworkRoomClient _client;
    private readonly CoopPhotonManager _coop;
    private readonly Dictionary<int, Partner> _partners = [];
    private readonly IDisposable _subscription;
    private int _loads;

    public CoopRoomTests()
    {
        _subscription = Streams.Subscribe(UiEvent.LoadCoreGameplay, () =>
        {
            _loads++;
            NetworkUtils.Client.LoadSceneForAll("Battle");
        });
        _line = new SimulatedLine(_network, new Random(1));
        _guests = new RoomGuests(_network.Clock, isOpen: true);
        _server = new RoomServer(IPAddress.Loopback, _guests, 10_000, _network.Clock, network: new LineNetwork(_line));
        NetworkUtils.Client = _client = Open(MatchFixture.UserId);
        _coop = new CoopPhotonManager(_match.Storage, _match.User, new(), _match.Time, new(_match.Storage, new(), _client), _client);
        _coop.Initialize();
    }

    public void Dispose()
    {
        _subscription.Dispose();
        _coop.Dispose();
        foreach (var partner in _partners.Values)
        {
            partner.Client.Dispose();
        }

        _client.Dispose();
        _server.Dispose();
        _network.Dispose();
        _match.Dispose();
    }

    /// <summary>
    /// Messages take 300 ms to the server and 300 ms back. So when the master wants to give the empty seats to bots, it
    /// doesn't know yet who has just come or left.
    /// </summary>
    /// <param name="early">Players who are in the room from the beginning, besides the master.</param>
    /// <param name="leaving">Players who leave the room just before the master's message reaches it.</param>
    /// <param name="joining">Players who enter the room at the same time.</param>
    /// <param name="late">Players who try to enter the room right after the master's message.</param>
    /// <param name="expected">Players who fight, besides the master.</param>
    [Theory]
    [InlineData(new[] { 5 }, new int[0], new[] { 6 }, new int[0], new[] { 5, 6 })]
    [InlineData(new[] { 5 }, new int[0], new[] { 6, 7 }, new int[0], new[] { 5, 6, 7 })]
    [InlineData(new[] { 5, 6 }, new[] { 6 }, new int[0], new int[0], new[] { 5 })]
    [InlineData(new[] { 5, 6 }, new[] { 5, 6 }, new int[0], new int[0], new int[0])]
    [InlineData(new[] { 5, 6 }, new[] { 6 }, new[] { 7 }, new int[0], new[] { 5, 7 })]
    [InlineData(new[] { 5, 6 }, new[] { 6 }, new int[0], new[] { 7 }, new[] { 5 })]
    public void Players_who_are_in_a_coop_room_in_time_get_one_battle_whoever_comes_or_leaves(
        int[] early, int[] leaving, int[] joining, int[] late, int[] expected)
    {
        _line.Delay = 150;
        var room = CreateRoom(0, 0, 0);
        foreach (var id in (int[])[5, 6, 7])
        {
            Connect(id, room);
        }

        Wait(2);
        _coop.StartOnline(room);
        Wait(3);
        Array.ForEach(early, id => Enter(id, room));
        Wait(6.9f);
        Assert.Equal((1 + early.Length, true), (_client.Players.Count, _client.IsMasterClient));

        Array.ForEach(leaving, id => _partners[id].Client.Disconnect());
        Array.ForEach(joining, id => Enter(id, room));
        Wait(0.5f);
        Array.ForEach(late, id => Enter(id, room));
        Wait(4);
        Assert.Equal(1, _loads);
        int[] humans = [.. expected, MatchFixture.UserId];
        Assert.Equal(humans, room.Players.Where(static seat => seat.BotId == 0).Select(static seat => seat.UserId).Order());
        Assert.Equal(humans, _client.Players.Select(static player => player.Uid).Order());
        Assert.DoesNotContain(_match.Log.Lines, static line => line.Contains("was dropped", StringComparison.Ordinal));
        Assert.All(expected, id => Assert.Equal([Describe(room)], _partners[id].Battles));
    }

    /// <summary>
    /// A server for developers also lets players in who have no seat, and a player may return after their seat was
    /// given to a bot.
    /// </summary>
    [Fact]
    public void A_player_without_a_seat_does_not_hold_up_a_coop_battle()
    {
        var room = CreateRoom(0, 0, 0);
        Connect(5, room);
        Connect(8, room);
        Wait(2);
        _coop.StartOnline(room);
        Wait(1);
        Enter(5, room);
        Enter(8, room);
        Wait(11);
        Assert.Equal((3, 1), (_client.Players.Count, _loads));
        Assert.Equal([5, MatchFixture.UserId], room.Players.Where(static seat => seat.BotId == 0).Select(static seat => seat.UserId).Order());
    }

    /// <summary>
    /// Players announce themselves when the battle's scene has loaded. After that, no seat may change any more.
    /// </summary>
    [Fact]
    public void A_player_who_announces_themselves_too_early_does_not_keep_bots_from_the_empty_seats()
    {
        var room = CreateRoom(0, 0, 0);
        Connect(5, room);
        Wait(1);
        _coop.StartOnline(room);
        Wait(1);
        Enter(5, room);
        Wait(1);
        var liar = _partners[5].Client;
        var ready = new PlayerReadyData
        {
            PlayerId = 5, CoopOrder = 1, ReplaceBotId = _match.Storage.Bots.Keys.First(), PhotonUserId = liar.LocalPlayer.UserId,
        };
        liar.Raise((byte)NetGlobalEvent.PlayerReady, ready, new ReceiverOptions(Receivers.All));
        Wait(10);
        Assert.Equal((1, 2), (_loads, room.AlivePlayersCount));
    }

    /// <summary>
    /// The master leaves before or after the time at which it should have given the empty seats to bots, or when the
    /// other player has already given up.
    /// </summary>
    [Theory]
    [InlineData(1, true)]
    [InlineData(19, true)]
    [InlineData(21, false)]
    public void A_full_coop_room_still_gets_its_battle_if_the_master_leaves_in_time_before_starting_it(int seconds, bool isInTime)
    {
        var room = CreateRoom(0, 1, 1);
        Connect(5, room);
        Wait(1);
        Enter(5, room);
        _coop.StartOnline(room);
        Wait(seconds);
        Assert.Equal((isInTime, false), (_client.InRoom, _client.IsMasterClient));

        _partners[5].Client.Disconnect();
        Wait(_match.Storage.GameSettings.RoomWaitingTime);
        Assert.Equal((isInTime ? 1 : 0, isInTime ? 1 : 2, isInTime), (_loads, room.AlivePlayersCount, _client.InRoom));
        Assert.Equal(seconds == 1, _match.Log.Lines.Contains($"_connectedUserIds = [{MatchFixture.UserId}]"));
    }

    private static string Describe(EsrvRoomInfo room) => UpdateRoomInfoData.Create(room).ToString()!;

    /// <summary>Creates a room for player 1000 and players 5, 6 and 7.</summary>
    /// <param name="bots">Bot ids of the other three seats; 0 for the player.</param>
    private EsrvRoomInfo CreateRoom(params int[] bots) => EsrvRoomInfo.CreateForCoopWithBot(
        _match.User, bots.Select(static (bot, i) => new RoomPlayerInfo { TeamId = (i + 1) / 2, Order = (i + 1) % 2, UserId = 5 + i, BotId = bot }));

    private NetworkRoomClient Open(int uid)
    {
        var door = new RoomDoor("127.0.0.1", _server.Port, uid, _guests.Issue(uid));
        var client = new NetworkRoomClient(_match.Loop, () => door, _network.Clock, new LineNetwork(_line)) { AppId = "kesh" };
        CustomPhotonTypesProvider.Register(client);
        return client;
    }

    private void Connect(int uid, EsrvRoomInfo room)
    {
        var partner = _partners[uid] = new Partner(_match, Open(uid), room.Clone());
        partner.Client.Connect("us");
    }

    private void Enter(int uid, EsrvRoomInfo room) =>
        _partners[uid].Client.JoinOrCreateRoom(room.RoomId, new RoomOptions(room.AlivePlayersCount));

    private void Wait(float seconds)
    {
        for (var step = 1; step <= seconds * 1000; step++)
        {
            _network.Step();
            if (step % 100 == 0)
            {
                _match.Step(seconds: 0.1);
                _coop.Tick();
            }
        }
    }

    /// <summary>Another player. Their game checks the master's messages, but never leads the battle.</summary>
    private sealed class Partner : IRoomEvents
    {
        private readonly EsrvRoomInfo _room;
        private readonly RoomMessageGate _gate;

        public Partner(MatchFixture match, NetworkRoomClient client, EsrvRoomInfo room)
        {
            (Client, _room, _gate) = (client, room, new RoomMessageGate(match.Storage, new BattleSettings(), client));
            _gate.Open(room);
            client.AddCallbackTarget(this);
        }

        public NetworkRoomClient Client { get; }

        /// <summary>The seats of each battle whose scene was announced.</summary>
        public List<string> Battles { get; } = [];

        public void OnEvent(RoomMessage message)
        {
            if (_gate.Admits(message) && message.Content is UpdateRoomInfoData data)
            {
                _room.FillPlayers(data.Info);
            }
        }

        public void OnRoomPropertiesUpdate(IReadOnlyDictionary<string, object> changed) => Battles.Add(Describe(_room));
    }
}
