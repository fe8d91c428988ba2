/*
 * Feeds hand-made room messages to the gate and checks whether it admits them. The constructor
 * opens the gate and lets Ann and Bob join, because later messages are judged by who has which
 * seat; tests about joining open the gate again to start with empty seats. Most tests send through
 * the Admits helper, while Ready, Unit, Deal and StateWith build content that a test then spoils
 * in one place. The gate also corrects some content in place, such as ratings and long names, so a
 * few tests read the message again after it was admitted.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.User;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Battle.Match;

/// <summary>
/// Tests which messages a game accepts from its room. Ann is the master and plays player 1, Bob plays player 2, and
/// player 3 is a bot.
/// </summary>
public sealed class RoomMessageGateTests : IDisposable
{
    private readonly MatchFixture _match = new();
    private readonly int _card;
    private readonly EsrvRoomInfo _room = new()
    {
        Players =
        {
            new RoomPlayerInfo { UserId = 1 }, new RoomPlayerInfo { UserId = 2, TeamId = 1 },
            new RoomPlayerInfo { UserId = 3, TeamId = 1, Order = 1, BotId = 1 },
        },
    };

    public RoomMessageGateTests()
    {
        // A card id that exists in the storage, so that an unknown card is never the accidental
        // reason for a refusal.
        _card = _match.Storage.Cards.Keys.First();
        _match.RoomInfo.FillPlayers(_room);
        _match.Gate.Open(_room);
        Assert.True(Admits("ann", NetGlobalEvent.PlayerReady, Ready(1, "ann"), isMaster: true));
        Assert.True(Admits("bob", NetGlobalEvent.PlayerReady, Ready(2, "bob")));
    }

    /// <summary>
    /// Each row holds the sender, the event code, the content and whether the gate admits it. A
    /// bare int as content names the player concerned, so Bob may send 2 but not 1 or 3. Several
    /// rows stand on either side of a limit: a mob at (7, 4) passes, one at (8, 4) doesn't, and
    /// neither do two mobs on the same cell. Codes are bytes because they come from several event
    /// enums, and because 77 has to be tried as a plain number.
    /// </summary>
    public static TheoryData<string, byte, object?, bool> Messages => new()
    {
        { "bob", (byte)NetMasterEvent.OpponentEscape, 2, true },
        { "bob", (byte)NetMasterEvent.OpponentEscape, 1, false },
        { "ann", (byte)NetGlobalEvent.FightReady, 3, true }, // the master plays the bots
        { "bob", (byte)NetGlobalEvent.FightReady, 3, false },
        { "eve", (byte)NetGlobalEvent.FightReady, 2, false },
        { "bob", (byte)NetGlobalEvent.FightReady, null, false },
        { "bob", (byte)NetGlobalEvent.FightReady, new PingData(), false },
        { "ann", (byte)NetPlayerEvent.BattleFinish, new PlayerBattleFinishData(), true },
        { "bob", (byte)NetPlayerEvent.BattleFinish, new PlayerBattleFinishData(), false },
        { "ann", (byte)NetPlayerEvent.BattleStarted, new PlayerStartBattleData { Mobs = [new MobData { Coords = new(7, 4) }] }, true },
        { "ann", (byte)NetPlayerEvent.BattleStarted, new PlayerStartBattleData { Mobs = [new MobData { Coords = new(8, 4) }] }, false },
        {
            "ann", (byte)NetPlayerEvent.BattleStarted,
            new PlayerStartBattleData { Mobs = [new MobData { Coords = new(7, 4) }, new MobData { Coords = new(7, 4) }] }, false
        },
        { "ann", (byte)NetGlobalEvent.RoundStarted, new PlayerStartRoundData { RoundIndex = -1 }, false },
        { "ann", (byte)NetGlobalEvent.RoundStarted, new PlayerStartRoundData { RoundIndex = 20_000_000 }, false },
        { "ann", (byte)NetGlobalEvent.RoundStarted, new PlayerStartRoundData { ShopData = { Cards = { new ShopCard { CardId = 99_999 } } } }, false },
        { "ann", (byte)NetPlayerEvent.RoundFinished, new PlayerEndRoundData { RoundHistory = [WinnerType.Red] }, true },
        { "ann", (byte)NetPlayerEvent.RoundFinished, new PlayerEndRoundData(), false },
        { "ann", (byte)NetPlayerEvent.ResetSharedState, StateWith(new Coords(0, 0)), true },
        { "ann", (byte)NetPlayerEvent.ResetSharedState, StateWith(new Coords(0, 0), 99_999), false },
        { "ann", (byte)NetPlayerEvent.ResetSharedState, StateWith(new Coords(0, 9)), false },
        { "bob", (byte)NetGlobalEvent.RoundPreparationFinished, null, false },
        { "bob", (byte)NetPlayerEvent.TeammatePing, PingData.Create(new Coords(0, 0)), false },
        { "bob", (byte)NetGlobalEvent.SendSmile, SendSmileData.Create(2, -1), false },
        { "bob", (byte)NetMasterEvent.BuyCardUnit, BuyCardUnitData.Create(2, 5), true },
        { "bob", (byte)NetMasterEvent.BuyCardUnit, BuyCardUnitData.Create(1, 5), false },
        { "bob", (byte)NetPlayerEvent.TeammateDeck, null, false },
        { "bob", 77, null, false },
    };

    public void Dispose() => _match.Dispose();

    [Theory, MemberData(nameof(Messages))]
    public void Players_may_send_messages_only_for_themselves_and_the_master_for_the_battle(string sender, byte code, object? content, bool isAdmitted)
    {
        // The joins in the constructor have passed the gate too, so the log is emptied to count
        // only what this one message causes.
        _match.Log.Lines.Clear();
        Assert.Equal(isAdmitted, _match.Gate.Admits(new RoomMessage(code, content, sender, sender == "ann")));
        // A refusal must leave exactly one line in the log, and an admitted message none.
        Assert.Equal(isAdmitted ? 0 : 1, _match.Log.Lines.Count);
    }

    [Fact]
    public void A_player_cant_join_a_battle_twice_or_as_another_player()
    {
        // Bob has seat 2 since the constructor, so even his own repeat is refused. Eve then tries
        // his seat under her name, his seat under his name, and seat 3, which belongs to a bot.
        Assert.False(Admits("bob", NetGlobalEvent.PlayerReady, Ready(2, "bob")));
        Assert.False(Admits("eve", NetGlobalEvent.PlayerReady, Ready(2, "eve")));
        Assert.False(Admits("eve", NetGlobalEvent.PlayerReady, Ready(2, "bob")));
        Assert.False(Admits("eve", NetGlobalEvent.PlayerReady, Ready(3, "eve")));
    }

    /// <summary>
    /// Each login has a fixed seat. A player can't get another player's seat by announcing themselves first.
    /// </summary>
    [Fact]
    public void A_player_cant_take_the_seat_of_another_login()
    {
        // Opening the gate again forgets the joins of the constructor, so Bob can try to announce
        // himself before Ann does.
        _match.Gate.Open(_room);
        Assert.False(Admits("bob", NetGlobalEvent.PlayerReady, Ready(1, "bob"), uid: 2));
        // The master's role doesn't help either when the uid isn't the one of the seat. The
        // refused attempts must leave no trace, since both players can still take their own seats
        // afterwards.
        Assert.False(Admits("bob", NetGlobalEvent.PlayerReady, Ready(1, "bob"), isMaster: true, uid: 0));
        Assert.True(Admits("ann", NetGlobalEvent.PlayerReady, Ready(1, "ann"), uid: 1));
        Assert.True(Admits("bob", NetGlobalEvent.PlayerReady, Ready(2, "bob"), uid: 2));
    }

    /// <summary>The local player has the seat beside Bob.</summary>
    [Fact]
    public void Only_the_partner_may_ping_the_local_player()
    {
        var self = _match.Room.LocalPlayer.UserId;
        // Without a bot id, a person can join seat 3. As a bot's seat it would refuse the
        // announcement below.
        _room.Players[2].BotId = 0;
        _match.Gate.Open(_room);
        Assert.True(Admits("ann", NetGlobalEvent.PlayerReady, Ready(1, "ann")));
        Assert.True(Admits("bob", NetGlobalEvent.PlayerReady, Ready(2, "bob")));
        Assert.True(Admits(self, NetGlobalEvent.PlayerReady, Ready(3, self)));
        // Ann plays for the other team and the local player isn't their own partner, which leaves
        // only Bob.
        Assert.Equal([false, true, false], new[] { "ann", "bob", self }.Select(CanPing));

        // Sent without the master's role for all three, so Ann is judged by her seat alone.
        bool CanPing(string sender) =>
            _match.Gate.Admits(new RoomMessage((byte)NetPlayerEvent.TeammatePing, PingData.Create(new Coords(0, 0)), sender, false));
    }

    /// <summary>The server has reported what Bob has: one card, at the first level.</summary>
    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    [InlineData(false, 0, 0)]
    [InlineData(false, 0, 1)]
    public void A_player_cant_join_with_cards_or_levels_that_they_dont_have(bool isAdmitted, int level, int? other = null)
    {
        var another = _match.Storage.Cards.Keys.First(id => id != _card);
        _match.Gate.Open(new EsrvRoomInfo
        {
            Players =
            {
                new RoomPlayerInfo { UserId = 1 },
                new RoomPlayerInfo { UserId = 2, TeamId = 1, Known = new KnownPlayer(40, 50, 3, new Dictionary<int, int> { [_card] = 0 }) },
            },
        });
        // The figures set next are wrong on purpose. They are no reason for a refusal: the gate
        // replaces them in this object with the known 40, 50 and 3. A refused message keeps 0,
        // 9000 and 100, so the last check holds for both outcomes.
        var ready = Ready(2, "bob");
        (ready.Rating, ready.RatingMax, ready.CastleLevel) = (0, 9000, 100);
        ready.CardInfos.Add(new CardLevelInfo { Id = _card, LevelIndex = level });
        // A second card at level 0: place 0 repeats the known card, and 1 names a card that the
        // server hasn't reported. Both must be refused, although the first card is fine.
        if (other is { } place)
        {
            ready.CardInfos.Add(new CardLevelInfo { Id = place == 0 ? _card : another });
        }

        Assert.Equal(isAdmitted, Admits("bob", NetGlobalEvent.PlayerReady, ready));
        Assert.Equal(isAdmitted, (ready.Rating, ready.RatingMax, ready.CastleLevel) == (40, 50, 3));
    }

    /// <summary>
    /// The master may give the seats of absent players to bots. It can't take away this player's own seat, remove a
    /// seat or change card levels.
    /// </summary>
    [Theory]
    [InlineData(true, 2, 0, 5)]
    [InlineData(false, 2, 5, 0)]
    [InlineData(false, 7, 0, 0)]
    [InlineData(false, 2, 0, -1)]
    [InlineData(false, 2, 0, 5, 50)]
    [InlineData(false, 2, 0, 5, 0, 50)]
    [InlineData(false, 2, 0, 0, 0, 0, 50)]
    public void A_master_cant_take_a_players_seat_away(bool isAdmitted, int uid, int bot, int otherBot, int castle = 0, int level = 0, int botCastle = 0)
    {
        _match.Gate.Open(new EsrvRoomInfo
        {
            Players = { new RoomPlayerInfo { UserId = 1, Known = new KnownPlayer(0, 0, 0, new Dictionary<int, int>()) }, _room.Players[1], _room.Players[2] },
        });
        // Makes the local player the user of seat 2. Players[1] is therefore the seat that the
        // master can't touch, and Players[0] the absent player's seat that it may give to a bot.
        _match.Room.LocalPlayer.SetProperty(RoomProperties.UserId, 2);
        // The numbers in the rows only choose a case: a positive one puts this existing bot on the
        // seat, 0 puts none there, and a negative otherBot removes the first seat.
        var botId = _match.Storage.Bots.Keys.First();
        // The proposal has to be a clone, because the seats of _room were handed to the gate above
        // and must stay as they are for the comparison.
        var info = _room.Clone();
        (info.Players[1].UserId, info.Players[1].BotId) = (uid, bot > 0 ? botId : 0);
        info.Players[0].BotId = otherBot > 0 ? botId : 0;
        if (otherBot < 0)
        {
            info.Players.RemoveAt(0);
        }

        (info.Players[0].CastleLevel, info.Players[0].BaseCardsLevelIndex, info.Players[^1].CastleLevel) = (castle, level, botCastle);
        Assert.Equal(isAdmitted, Admits("ann", NetGlobalEvent.UpdateRoomInfo, UpdateRoomInfoData.Create(info), isMaster: true, uid: 1));

        // Once the first player has announced themselves, seats can't change any more.
        Assert.True(Admits("bob", NetGlobalEvent.PlayerReady, Ready(2, "bob")));
        Assert.False(Admits("ann", NetGlobalEvent.UpdateRoomInfo, UpdateRoomInfoData.Create(_room.Clone()), isMaster: true, uid: 1));
    }

    [Fact]
    public void A_player_whose_data_is_too_long_to_be_passed_on_is_refused()
    {
        _match.Gate.Open(_room);
        var ready = Ready(2, "bob");
        // Unlike a nick, an avatar path isn't shortened, so the whole announcement is refused.
        ready.AvatarPath = new string('b', 30_000);
        Assert.False(Admits("bob", NetGlobalEvent.PlayerReady, ready));
    }

    [Fact]
    public void Long_names_are_shortened_and_the_player_can_still_join()
    {
        _match.Gate.Open(_room);
        var ready = Ready(2, "bob");
        ready.Nick = new string('b', 30_000);
        Assert.True(Admits("bob", NetGlobalEvent.PlayerReady, ready));
        Assert.Equal(new string('b', 20), ready.Nick);
        // Bob has just joined, and seats can't change after the first join. Without opening the
        // gate again, the update below would be refused.
        _match.Gate.Open(_room);
        var info = _room.Clone();
        info.Players[2].BotNick = new string('b', 200);
        Assert.True(Admits("ann", NetGlobalEvent.UpdateRoomInfo, UpdateRoomInfoData.Create(info), isMaster: true));
        // Read from info itself, so the shortening has to reach the very seats that the message
        // was made from.
        Assert.Equal(["", "", new string('b', 20)], info.Players.Select(static seat => seat.BotNick));
    }

    [Fact]
    public void A_player_can_place_only_cards_that_they_were_dealt()
    {
        var errorCount = 0;
        Deal(0, 600, 601);
        Assert.True(Place(600));
        Assert.True(Place(600, 601));
        // 602 hasn't been dealt yet. The next line uses a dealt card twice, and the two after it
        // change the level from the dealt 0 to 1 and the owner to Ann.
        Assert.False(Place(600, 602));
        Assert.False(Place(600, 600));
        Assert.False(Admits("bob", NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(2, 0, [Unit(600) with { LevelIndex = 1 }])));
        Assert.False(Admits("bob", NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(2, 0, [Unit(600) with { OwnerId = 1 }])));

        // Card 600 returns from the field to the hand. In the next round, Bob gets a new card instead of it.
        Assert.True(Place(601));
        Deal(1, 602);
        Assert.True(Place(601, 602));
        // Added only now, so the refusals above don't count as errors here.
        using var errors = Log.AddSink((level, _) => errorCount += level == LogLevel.Error ? 1 : 0);

        // A squad from before the new round may arrive this late if the connection was broken. It is refused, but not
        // logged as an error.
        Assert.False(Place(600, 601));
        Assert.Equal(0, errorCount);
        // 600 left when 602 came, so no round ever allowed both. This can't be a late squad and is
        // logged as an error.
        Assert.False(Place(600, 602));
        Assert.Equal(1, errorCount);

        // Each unit gets its own column in row 0, so shared cells can't be the reason for a
        // refusal.
        bool Place(params int[] ids) =>
            Admits("bob", NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(2, 0, ids.Select((id, i) => Unit(id) with { Coords = new(0, i) })));
    }

    [Fact]
    public void A_squad_must_have_known_cards_on_different_cells_of_the_players_half()
    {
        // Deals the unique ids 0 and 1 in round 0. Squad uses a unit's position in the list as its
        // id, so up to two units count as dealt.
        Deal(0, 0, 1);
        Assert.True(Squad((_card, 0, 0), (_card, 3, 4)));
        Assert.False(Squad((_card, 0, 0), (_card, 0, 0)));
        // Row 3 is the last one of the player's half, as the accepted squad shows, so 4 is the
        // first row beyond it.
        Assert.False(Squad((_card, 4, 0)));
        Assert.False(Squad((_card, -1, 0)));
        Assert.False(Squad((-5, 0, 0)));

        bool Squad(params (int Card, int Row, int Col)[] units) => Admits("bob", NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(
            2, 0, units.Select((unit, i) => Unit(i) with { CardUnitId = unit.Card, Coords = new Coords(unit.Row, unit.Col) })));
    }

    /// <summary>
    /// Players can't exceed a card's highest level. Scripted bots can, and the master sends their squads.
    /// </summary>
    [Theory]
    [InlineData(0, true, true)]
    [InlineData(1, true, true)]
    [InlineData(500, false, true)]
    [InlineData(-1, false, false)]
    public void Players_cant_send_units_above_the_highest_level_but_the_master_can_for_its_bots(int level, bool player, bool master)
    {
        var squad = SquadUpdateData.Create(2, 0, [Unit(0) with { LevelIndex = level }]);
        // Deals the unit's card at the same level, with the default unique id 0 that Unit(0) has
        // too. At level 500, a mismatch with the deal therefore can't explain why Bob is refused.
        Admits("ann", NetGlobalEvent.RoundStarted, new PlayerStartRoundData
        {
            PlayerId = 2, ShopData = { Cards = { new ShopCard { CardId = _card, LevelIndex = level } } },
        }, isMaster: true);

        Assert.Equal(player, Admits("bob", NetGlobalEvent.SquadUpdate, squad));
        // Alice has never announced herself, so the master's role alone lets her send this squad.
        // Even that doesn't help a negative level.
        Assert.Equal(master, Admits("alice", NetGlobalEvent.SquadUpdate, squad, isMaster: true));
    }

    /// <summary>
    /// A valid unit of Bob at level 0; tests change single properties of it to make it invalid.
    /// </summary>
    private SquadUnitInfo Unit(int uniqId) => new() { UniqId = uniqId, CardUnitId = _card, OwnerId = 2, Coords = new(0, 0) };

    /// <summary>Deals cards to Bob.</summary>
    private void Deal(int round, params int[] ids)
    {
        var data = new PlayerStartRoundData { PlayerId = 2, RoundIndex = round };
        data.ShopData.Cards.AddRange(ids.Select(id => new ShopCard { UniqId = id, CardId = _card }));
        // Asserted here, so that a refused deal fails at once and doesn't look like a refused
        // squad later.
        Assert.True(Admits("ann", NetGlobalEvent.RoundStarted, data, isMaster: true));
    }

    /// <summary>
    /// The uid defaults to the announced player id for PlayerReady and to 0 for other content. A
    /// join thus comes from the matching login unless a test passes a different uid.
    /// </summary>
    private bool Admits(string sender, NetGlobalEvent e, BaseData content, bool isMaster = false, int? uid = null) =>
        _match.Gate.Admits(new RoomMessage((byte)e, content, sender, isMaster, uid ?? (content as PlayerReadyData)?.PlayerId ?? 0));

    /// <summary>
    /// Puts card 1 on the given cell and another card in the hand, so a row can spoil either the
    /// cell or the hand.
    /// </summary>
    private static ResetSharedStateData StateWith(Coords cell, int inHand = 1) => ResetSharedStateData.Create(new SharedState
    {
        States =
        {
            new SharedPlayerStateInfo { SquadInfo = [new SquadUnitInfo { CardUnitId = 1, Coords = cell }], ShopCards = [new ShopCard { CardId = inHand }] },
        },
    });

    /// <summary>
    /// Matches the seats of _room: player 1 is in the first team, the others are in the second, and
    /// player 3 has the second place there.
    /// </summary>
    private static PlayerReadyData Ready(int playerId, string userId) => new()
    {
        PlayerId = playerId, PhotonUserId = userId, ReplaceBotId = 1, Team = (Simulation.Units.Team)(playerId == 1 ? 0 : 1),
        CoopOrder = playerId == 3 ? 1 : 0,
    };
}
