/*
 * Plays through the life of a room with two or three games: entering, events, changes of master,
 * refusals, loading scenes, offline play and pings. The tests let games send requests, wait with
 * Until for what must come of them, and then compare the lines in Heard, which Take empties. In
 * these lines and in Members, a star marks the master or an event that the master raised. A
 * request needs time to reach the server, so a test must wait before it checks what another game
 * knows.
 */
using Kesh.Core.Rooms;

namespace Kesh.Server.Rooms;

public sealed class RoomTests : RoomFixture
{
    [Fact]
    public void Of_two_players_who_enter_at_once_one_creates_the_room_and_both_see_the_same_members()
    {
        for (var round = 0; round < 10; round++)
        {
            var start = Steps;
            var (anna, ben) = (Connect(1001), Connect(1002));
            Until(() => anna.Heard.Contains("ready") && ben.Heard.Contains("ready"));
            anna.Client.JoinOrCreateRoom(RoomName, new RoomOptions(2));
            ben.Client.JoinOrCreateRoom(RoomName, new RoomOptions(2));
            Until(() => anna.Client.Players.Count == 2 && ben.Client.Players.Count == 2);

            // Either game may win, so the test asks who leads and expects the creation from that
            // one.
            var (first, second) = anna.Client.IsMasterClient ? (anna, ben) : (ben, anna);
            Assert.Equal(["ready", "created", "joined"], first.Heard.Take(3));
            Assert.Equal(["ready", "joined"], second.Heard);
            Assert.Equal(anna.Members, ben.Members);
            AssertSameTime(anna, ben);
            // The room's time starts with the room, so it can't exceed the steps of this round,
            // apart from the clocks' error.
            Assert.InRange(anna.Client.ServerTimestamp, 1, Steps - start + ClockError);
            // Both must leave. Otherwise, the next round would find the room, and nobody would
            // hear that it was created.
            anna.Client.Disconnect();
            ben.Client.Disconnect();
        }
    }

    [Fact]
    public void All_members_including_the_sender_get_all_events_in_the_same_order()
    {
        var (anna, ben, carl) = (Enter(1001, 3), Enter(1002, 3), Enter(1003, 3));
        Until(() => anna.Client.Players.Count == 3 && ben.Client.Players.Count == 3);
        RoomGame[] all = [anna, ben, carl];
        Array.ForEach(all, static game => game.Take());
        for (var i = 0; i < 100; i++)
        {
            // The numbers tell the senders apart: Anna raises 0 to 99, Ben 1000 to 1099 and Carl
            // 2000 to 2099.
            Array.ForEach(all, game => game.Client.Raise(150, (Array.IndexOf(all, game) * 1000) + i, NetworkUtils.OptionsGlobal));
        }

        // A sender doesn't handle its own event at once, but gets it back from the server like the
        // others. That gives all games the same order.
        Assert.Empty(anna.Heard);
        Until(() => all.All(static game => game.Heard.Count == 300));
        Assert.Equal(anna.Heard, ben.Heard);
        Assert.Equal(anna.Heard, carl.Heard);

        // All games must also know the same time for each event.
        Assert.Equal(anna.Times, ben.Times);
        Assert.InRange(anna.Times[^1], 1, anna.Client.ServerTimestamp + ClockError);
        Assert.All(all, game => Assert.Equal(100, game.Heard.Count(static line => line.EndsWith('*'))));
    }

    [Fact]
    public void Events_reach_only_the_members_for_whom_they_are_meant()
    {
        var (anna, ben, carl) = (Enter(1001, 3), Enter(1002, 3), Enter(1003, 3));
        Until(() => anna.Client.Players.Count == 3 && ben.Client.Players.Count == 3);
        ben.Client.SetInterestGroups([], [2, 6]);
        carl.Client.SetInterestGroups([], [1, 6]);
        // The first list names the groups to leave, the second those to enter. Carl ends up in 1
        // and 4, while Ben stays in 2 and 6.
        carl.Client.SetInterestGroups([6], [4]);

        // Wait until the server has set the groups. It handles each member's requests in order, so it has done this
        // when an event that was sent later arrives.
        ben.Client.Raise(1, 7, NetworkUtils.OptionsMaster);
        carl.Client.Raise(1, null, NetworkUtils.OptionsMaster);
        Until(() => anna.Heard.Contains("1:7") && anna.Heard.Contains("1:"));
        RoomGame[] all = [anna, ben, carl];
        Array.ForEach(all, static game => game.Take());

        anna.Client.Raise(1, 1, NetworkUtils.OptionsMaster);
        anna.Client.Raise(1, 2, NetworkUtils.OptionsSlaves);
        anna.Client.Raise(1, 3, NetworkUtils.PlayerGroupOptions[4]);
        anna.Client.Raise(1, 4, NetworkUtils.PlayerGroupOptions[6]);
        anna.Client.Raise(1, 5, NetworkUtils.OptionsGlobal);
        // Event 5 goes to everyone and is sent last. When it has arrived, an event that went to
        // the wrong member would be in the lists too.
        Until(() => all.All(static game => game.Heard.Contains("1:5*")));
        Assert.Equal(["1:1*", "1:5*"], anna.Heard);
        Assert.Equal(["1:2*", "1:4*", "1:5*"], ben.Heard);
        Assert.Equal(["1:2*", "1:3*", "1:5*"], carl.Heard);
    }

    /// <summary>
    /// Some kinds of events must always reach all members. Otherwise, a cheater could show each player a different
    /// squad.
    /// </summary>
    [Fact]
    public void A_global_event_reaches_all_members_whatever_its_sender_asks_for()
    {
        var (anna, ben, carl) = (Enter(1001, 3), Enter(1002, 3), Enter(1003, 3));
        Until(() => anna.Client.Players.Count == 3 && ben.Client.Players.Count == 3);
        RoomGame[] all = [anna, ben, carl];
        Array.ForEach(all, static game => game.Take());
        ben.Client.Raise(153, 1, NetworkUtils.OptionsMaster);
        // Nobody has entered group 4 here, and still all three games must get the event.
        ben.Client.Raise(153, 2, NetworkUtils.PlayerGroupOptions[4]);
        ben.Client.Raise(153, 3, NetworkUtils.OptionsGlobal);
        Until(() => all.All(static game => game.Heard.Contains("153:3")));
        Assert.All(all, static game => Assert.Equal(["153:1", "153:2", "153:3"], game.Heard));
    }

    [Fact]
    public void A_leaving_masters_events_still_arrive_and_the_longest_present_member_takes_over()
    {
        var (anna, ben, carl) = (Enter(1001, 3), Enter(1002, 3), Enter(1003, 3));
        Until(() => ben.Client.Players.Count == 3);
        ben.Take();
        for (var i = 0; i < 50; i++)
        {
            anna.Client.Raise(150, i, NetworkUtils.OptionsGlobal);
        }

        // No step lies between the events and the farewell, so the client must still send all 50
        // before its connection ends.
        anna.Client.Disconnect();
        Assert.Equal((false, false, 0), (anna.Client.IsConnected, anna.Client.InRoom, anna.Client.ServerTimestamp));
        anna.Client.StartOfflineMode();
        Until(() => ben.Heard.Contains("1002 leads"));
        Assert.Equal([.. Enumerable.Range(0, 50).Select(static i => $"150:{i}*"), "1001 went: 1002* 1003", "1002 leads"], ben.Take());
        carl.Client.LeaveRoom();
        Until(() => ben.Heard.Count > 0);
        Assert.Equal(["1003 went: 1002*"], ben.Take());
    }

    [Fact]
    public void Rooms_refuse_players_without_a_free_seat_or_an_invitation()
    {
        var anna = Enter(1001, 3);
        Enter(1002, 3);
        // The limit falls below the two members already present. They keep their seats, but Carl
        // finds none.
        anna.Client.SetMaxPlayers(1);
        Until(() => anna.Client.Players.Count == 2);
        var carl = Connect(1003);
        Until(() => carl.Heard.Contains("ready"));
        carl.Take();
        carl.Client.JoinOrCreateRoom(RoomName, new RoomOptions(3));
        Until(() => carl.Heard.Count == 1);
        carl.Client.JoinRoom(RoomName);
        Until(() => carl.Heard.Count == 2);
        // With an invitation, Carl learns that the room doesn't exist. Without one, as in the last
        // request, he is refused for that reason instead.
        Guests.Invite("other", 1003);
        carl.Client.JoinRoom("other");
        Until(() => carl.Heard.Count == 3);
        carl.Client.JoinOrCreateRoom("not meant for Carl", new RoomOptions(3));
        Until(() => carl.Heard.Count == 4);
        Assert.Equal(["not created: RoomFull", "not joined: RoomFull", "not joined: NoSuchRoom", "not created: NotInvited"], carl.Heard);
        Assert.Equal(2, anna.Client.Players.Count);
    }

    [Fact]
    public void Games_of_different_versions_never_share_a_room()
    {
        var anna = Enter(1001);
        var ben = Connect(1002, static client => client.GameVersion = "2");
        Until(() => ben.Heard.Contains("ready"));
        ben.Client.JoinOrCreateRoom(RoomName, new RoomOptions(2));
        // Ben hears that he created a room of the same name, so Anna's is a different one.
        Until(() => ben.Heard.Contains("created"));
        Assert.Single(anna.Client.Players);
    }

    [Fact]
    public void A_scene_gets_the_events_raised_while_it_was_loading_even_if_its_game_joined_late()
    {
        var loading = new TaskCompletionSource();
        // Ben's scene counts as loading until the task is completed below.
        var (anna, ben) = (Enter(1001), Connect(1002, client => client.SceneLoader = _ => loading.Task));
        anna.Client.LoadSceneForAll("Battle");
        Until(() => ben.Heard.Contains("ready") && anna.Heard.Contains("curScn=Battle"));
        ben.Client.JoinOrCreateRoom(RoomName, new RoomOptions(2));
        Until(() => ben.Heard.Contains("curScn=Battle"));
        ben.Take();
        anna.Client.Raise(150, 1, NetworkUtils.OptionsGlobal);
        anna.Client.Disconnect();
        // This is long enough for the event and the farewell to arrive, but Ben's client must hold
        // them back while the scene loads.
        StepSeconds(0.1);
        Assert.Empty(ben.Heard);

        loading.SetResult();
        Until(() => ben.Heard.Count == 3);
        Assert.Equal(["150:1*", "1001 went: 1002*", "1002 leads"], ben.Heard);
    }

    [Fact]
    public void The_same_client_can_play_in_an_offline_room_of_its_own()
    {
        var anna = Enter(1001);
        var (self, loaded) = (anna.Client.LocalPlayer, new List<string>());
        anna.Client.SceneLoader = scene =>
        {
            loaded.Add(scene);
            return Task.CompletedTask;
        };
        anna.Client.Disconnect();
        anna.Take();
        anna.Client.StartOfflineMode();
        anna.Client.JoinRandomRoom();
        anna.Client.LoadSceneForAll("Battle");
        // Offline, the only player is also the master, so an event for the master comes back to
        // its sender, without a step of the network.
        anna.Client.Raise(1, 1, NetworkUtils.OptionsMaster);
        Assert.Equal([self], anna.Client.Players);
        Assert.True(anna.Client is { InRoom: true, IsMasterClient: true, IsConnected: false, RoundTripTime: 0, ServerTimestamp: > 0 });
        Assert.Equal(["ready", "created", "joined", "curScn=Battle", "1:1*"], anna.Heard);
        Assert.Equal(["Battle"], loaded);
        anna.Client.Connect("us");
        // Heard still contains the "ready" of the offline mode, so the second one comes from the
        // server.
        Until(() => anna.Heard.Count(static line => line == "ready") == 2);
        Assert.False(anna.Client.OfflineMode);
    }

    [Fact]
    public void The_ping_to_a_region_can_be_measured()
    {
        var anna = Connect(1001);
        Until(() => anna.Client.Regions.Count > 0);
        // The region is known from the first connection. Measuring must work without one, and must
        // not leave the client connected.
        anna.Client.Disconnect();
        RoomRegion? measured = null;
        anna.Client.PingRegion(anna.Client.Regions[0], region => measured = region);
        Until(() => measured != null);
        Assert.Equal("us", measured!.Code);
        Assert.InRange(measured.Ping!.Value, 1, 20);
        Assert.False(anna.Client.IsConnected);
    }
}
