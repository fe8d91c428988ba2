/*
 * Checks how battle messages are turned into bytes and back. The constructor registers the game's
 * message codes and types with a RoomPayloads, which the encoding tests then share with the static
 * samples. One test holds the samples, the registered types and the marked types to the same set,
 * so a new message must be registered and get a sample before it passes. The samples then go
 * through a round trip and through cuts at each length, while fixed hex strings pin the byte
 * layout itself. The test of the adventure room needs no encoding and uses a MatchFixture instead.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Rooms;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;
using Kesh.Testing;

namespace Kesh.Client.Tests.Battle.Match;

public class MessageTests
{
    /// <summary>
    /// Several samples share this card. The sale sample changes its cell through a "with" copy, so
    /// the other samples keep a card without a chosen cell.
    /// </summary>
    private static readonly ShopCard Card = new() { UniqId = 401, CardId = 12, LevelIndex = 3 };
    /// <summary>
    /// The negative OwnerId makes the round trip cover a number below zero as well.
    /// </summary>
    private static readonly SquadUnitInfo Unit = new()
    {
        UniqId = 401, CardUnitId = 12, LevelIndex = 3, OwnerId = -1, IsStationary = true, Coords = new Coords(2, 4),
    };

    /// <summary>
    /// There must be at least one sample for each registered message type. A field that gets lost
    /// on the way shows up only if its value differs from the default, so give new samples telling
    /// values.
    /// </summary>
    internal static readonly BaseData[] Samples =
    [
        BuyCardUnitData.Create(5, 300),
        SellCardUnitData.Create(5, Card with { Coords = new Coords(1, 2) }),
        new MasterPingData { PlayerId = 5, PingId = 40001 },
        new PlayerStartBattleData
        {
            Id = 5, OpponentNick = "Пеппер", OpponentFightCount = 100, OpponentWinCount = 60, CastleLevel = 300,
            CardIds = [1, 2, 300], Mobs = [new MobData { Coords = new Coords(4, 0), SpecialCellId = 7 }],
        },
        new PlayerEndRoundData
        {
            Frame = 2400, RoundHistory = [WinnerType.Red, WinnerType.Nobody], RoundResult = FightResultType.Defeat,
            Mobs = [new PlayerEndRoundData.MobState { Id = 1, Hp = 250 }],
        },
        new PlayerBattleFinishData
        {
            OpponentNick = "Ann", BattleWinnerType = WinnerType.Blue, BattleResult = FightResultType.Victory,
            RoundHistory = [WinnerType.Blue],
        },
        ResetSharedStateData.Create(new SharedState
        {
            Phase = RoundPhase.Preparing, RoundIndex = 2, TotalFightFrames = 2500, PrepareTimer = 1.5f, PrepareDuration = 25f,
            StartRoundTime = -5, FinishRoundPrepareTime = SharedState.Never, StartFightTime = 7, FinishFightTime = 8,
            StartRoundFightTime = 9,
            States =
            {
                new SharedPlayerStateInfo
                {
                    PlayerId = 5, CollapseCount = 3, LastSummons = 2, Focus = false, IsReadyForFight = true, IsPicked = true,
                    CollapseTimer = 10f, PickTimer = 2f, SquadInfo = [Unit], ShopCards = [Card], StartPickedTime = 1,
                    FinishPickedTime = 2,
                },
            },
        }),
        PingData.Create(new Coords(3, 1)),
        PlayerPingAcceptData.Create(40001),
        new PlayerReadyData
        {
            PlayerId = 1000, ReplaceBotId = 2, FightsCount = 3, WinCount = 2, Rating = 400, RatingMax = 450, Team = Team.Red,
            CoopOrder = 1, CastleLevel = 4, AvatarPath = "avatars/hen", AvatarFramePath = "frames/one", Nick = "Ann",
            Version = "1.0.1", PhotonUserId = "u1", IsHost = true, IsBot = true,
            CardInfos = [new CardLevelInfo { Id = 12, LevelIndex = 3, Count = 8 }],
        },
        SquadUpdateData.Create(5, 2, [Unit, Unit with { Coords = default }]),
        SendSmileData.Create(5, 9),
        new PlayerPickedData { PlayerId = 5, IsPicked = true },
        new PlayerStartRoundData { PlayerId = 5, RoundIndex = 3, IsPicked = true, ShopData = { Cards = { Card } } },
        PlayerFocusChangedData.Create(5, true),
        UpdateRoomInfoData.Create(new EsrvRoomInfo
        {
            Seed = -1, FightMode = FightMode.Coop, RoomId = "r", Region = "us",
            Players = { new RoomPlayerInfo { TeamId = 1, Order = 1, UserId = int.MaxValue - 1000, BotId = 4, BotNick = "Bo" } },
        }),
    ];

    /// <summary>
    /// xUnit creates the class anew for each test, so no test sees the registrations of another.
    /// </summary>
    private readonly RoomPayloads _payloads = new();

    public MessageTests()
    {
        foreach (var (code, type) in CustomPhotonTypesProvider.Records)
        {
            _payloads.Register(code, type);
        }
    }

    [Fact]
    public void The_room_of_an_adventure_battle_has_seats_for_the_player_and_the_given_opponent()
    {
        // The battle needn't be entered, because the room is made from the user and the bot alone.
        using var match = new MatchFixture();
        var room = EsrvRoomInfo.CreateForPve(match.User, match.Bot);
        // The count is 1 although the room has two seats: the bot's seat isn't counted.
        Assert.Equal((FightMode.Adventure, "Pve", 1), (room.FightMode, room.RoomId, room.AlivePlayersCount));
        Assert.Equal([(MatchFixture.UserId, 0, 0), (1, 1, match.Bot.Id)], room.Players.Select(static seat => (seat.UserId, seat.TeamId, seat.BotId)));
    }

    [Fact]
    public void Every_message_is_the_same_after_encoding_and_decoding()
    {
        // Finds the marked types by reflection, so a message type that someone marks but forgets
        // to register fails the next assertion. Only attributes on the type itself count, not
        // inherited ones.
        var types = typeof(CustomPhotonTypesProvider).Assembly.GetTypes().Where(static type => type.IsDefined(typeof(NetworkEventAttribute), false));
        Assert.Equal(types.ToHashSet(), [.. CustomPhotonTypesProvider.Records.Values]);
        // Compares sets, so a type may have several samples but can't be without one.
        Assert.Equal(CustomPhotonTypesProvider.Records.Values.ToHashSet(), [.. Samples.Select(sample => sample.GetType())]);
        foreach (var sample in Samples)
        {
            Assert.True(_payloads.TryDecode(_payloads.Encode(sample), out var read));
            // Compares the printed forms, so a field is checked only as far as ToString shows it.
            Assert.Equal(sample.ToString(), read!.ToString());
        }
    }

    [Fact]
    public void A_message_that_is_cut_off_is_refused_with_one_line_in_the_log()
    {
        using var log = new CapturedLog();
        foreach (var sample in Samples)
        {
            var bytes = _payloads.Encode(sample);
            // Tries each beginning that has at least one byte and lacks at least one. The purchase
            // below takes four bytes, for example, so it is cut to one, two and three. No
            // beginning may pass for a complete message.
            for (var length = 1; length < bytes.Length; length++)
            {
                // Lines of earlier attempts must go, or the count below would cover more than this
                // one.
                log.Lines.Clear();
                Assert.False(_payloads.TryDecode(bytes.AsSpan(0, length), out _));
                Assert.Single(log.Lines);
            }
        }
    }

    [Fact]
    public void The_bytes_of_messages_stay_as_other_games_expect_them()
    {
        // A round trip would still succeed if encoding and decoding changed in the same way. Only
        // fixed bytes reveal that the layout has changed and that other games could no longer read
        // it.
        Assert.Equal("0105F13C", Convert.ToHexString(_payloads.Encode(BuyCardUnitData.Create(5, 300))));
        Assert.Equal(
            "990502010203" + "01" + "F1A10C0305" + "00",
            Convert.ToHexString(_payloads.Encode(SquadUpdateData.Create(5, 2,
            [
                new SquadUnitInfo { Coords = new Coords(2, 3), UniqId = 401, CardUnitId = 12, LevelIndex = 3, OwnerId = 5 },
            ]))));
        // A message in which nothing is set must be readable too, and the missing nick then reads
        // as "unknown".
        var nobody = new PlayerStartBattleData();
        Assert.True(_payloads.TryDecode(_payloads.Encode(nobody), out var read));
        Assert.Equal("unknown", ((PlayerStartBattleData)read!).OpponentNick);
    }
}
