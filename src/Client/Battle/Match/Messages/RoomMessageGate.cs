using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Text;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>
/// Checks all messages from the room and drops the invalid ones. Players may report only about themselves, and the
/// master also about bots and the battle.
/// </summary>
/// <remarks>
/// A message is checked right before it is delivered, because the check needs the effects of all earlier messages.
/// </remarks>
public sealed class RoomMessageGate(Storage storage, BattleSettings battleSettings, IRoomClient rooms)
{
    /// <summary>
    /// Maximum length of the texts that a player sends about themselves, in characters. Names have their own limit.
    /// </summary>
    private const int LongestText = 200;

    private readonly Dictionary<string, RoomPlayerInfo> _seats = [];
    private readonly Dictionary<int, KnownPlayer> _known = [];
    private EsrvRoomInfo _room = new();
    private FieldGeometry _field = new(2, 1);

    /// <summary>
    /// Checks the master's messages about the battle in the current scene; null if there is no battle.
    /// </summary>
    public MasterWatch? Watch { get; set; }

    /// <summary>
    /// Applies accepted messages to the state of the battle in the current scene; null if there is no battle.
    /// </summary>
    public BattleMemory? Memory { get; set; }

    /// <summary>Prepares for another room, in which no player has announced themselves yet.</summary>
    public void Open(EsrvRoomInfo room)
    {
        _room = room;
        Reopen();

        // Copy what the server knows about the new room's players, because the seats may change before the battle
        // starts.
        _known.Clear();
        foreach (var seat in room.Players)
        {
            if (seat.Known is { } known)
            {
                _known[seat.UserId] = known;
            }
        }

        var info = battleSettings.GetFightModeInfo(room.FightMode);
        _field = new FieldGeometry(info.Rows, info.Cols);
    }

    /// <summary>Prepares for the next battle of an adventure run in the same room.</summary>
    public void Reopen() => _seats.Clear();

    public bool Admits(RoomMessage message)
    {
        if (FindFault(message) is { } fault)
        {
            Log.Error(DescribeDropped(message, fault));
            return false;
        }

        if (Watch?.Believes(message) == false || !IsDealt(message))
        {
            return false;
        }

        ShortenNames(message.Content);
        CorrectFigures(message.Content);
        Memory?.Take(message);
        return true;
    }

    /// <summary>
    /// Whether a message with a player's squad contains only cards that the player was dealt. Other messages always
    /// pass, and so do all messages in offline battles.
    /// </summary>
    private bool IsDealt(RoomMessage message)
    {
        if (message.Content is not SquadUpdateData { Squad: var squad, PlayerId: var playerId } || Memory == null || rooms.OfflineMode)
        {
            return true;
        }

        var seat = Memory.State.GetState(playerId);
        if ((seat == null ? squad.Cast<SquadUnitInfo?>().FirstOrDefault() : seat.FindForeign(squad)) is not { } foreign)
        {
            return true;
        }

        var line = DescribeDropped(message, $"player {playerId} was dealt no such card: {foreign}");
        if (seat?.WasPossible(squad) == true)
        {
            Log.Info(line);
        }
        else
        {
            Log.Error(line);
        }

        return false;
    }

    private static string DescribeDropped(RoomMessage message, string fault) =>
        $"#{NetworkUtils.Tag}# Event {message.Code} of {message.SenderId} was dropped: {fault}";

    private static string? CheckResult(FightResultType result, List<WinnerType> winners) =>
        Enum.IsDefined(result) && winners.TrueForAll(Enum.IsDefined) ? null : "there is no such result";

    private static bool IsOwn(int playerId, RoomPlayerInfo? sender) => sender?.UserId == playerId;

    /// <summary>
    /// Shortens names that are too long, removes forbidden characters, and names players who have no valid name. A bad
    /// name is no reason to reject a player.
    /// </summary>
    private static void ShortenNames(object? content)
    {
        switch (content)
        {
            case PlayerReadyData ready:
                ready.Nick = PlayerName.Fit(ready.Nick) ?? PlayerName.Nameless(ready.PlayerId);
                break;
            case UpdateRoomInfoData update:
                // A bot without a name gets one later, so its name must stay empty.
                foreach (var bot in update.Info.Players.Where(static seat => seat.BotNick.Length > 0))
                {
                    bot.BotNick = PlayerName.Fit(bot.BotNick) ?? PlayerName.Nameless(bot.UserId);
                }

                break;
        }
    }

    private void CorrectFigures(object? content)
    {
        if (content is PlayerReadyData ready && _known.TryGetValue(ready.PlayerId, out var known))
        {
            (ready.Rating, ready.RatingMax, ready.CastleLevel) = (known.Rating, known.RatingMax, known.CastleLevel);
        }
    }

    private string? FindFault(RoomMessage message)
    {
        var sender = _seats.GetValueOrDefault(message.SenderId);
        return message.Code switch
        {
            // Messages about a player.
            (byte)NetMasterEvent.FightNotReady or (byte)NetMasterEvent.OpponentEscape or (byte)NetMasterEvent.ReadyForBattle
                or (byte)NetGlobalEvent.FightReady => message.Content is int id ? CheckPlayer(id) : WrongPayload(),
            (byte)NetMasterEvent.BuyCardUnit => Check<BuyCardUnitData>(data => CheckPlayer(data.PlayerId)),
            (byte)NetMasterEvent.SellCardUnit =>
                Check<SellCardUnitData>(data => CheckPlayer(data.PlayerId) ?? CheckCard(data.ShopCard.CardId)),
            (byte)NetMasterEvent.MasterPing => Check<MasterPingData>(data => CheckPlayer(data.PlayerId)),
            (byte)NetGlobalEvent.SquadUpdate =>
                Check<SquadUpdateData>(data => CheckPlayer(data.PlayerId) ?? CheckSquad(data.Squad, message.IsFromMaster)),
            (byte)NetGlobalEvent.SendSmile => Check<SendSmileData>(data =>
                CheckPlayer(data.PlayerId) ?? (storage.Emojis.ContainsKey(data.EmojiId) ? null : $"no emoji {data.EmojiId}")),
            (byte)NetGlobalEvent.PlayerFocusChanged => Check<PlayerFocusChangedData>(data => CheckPlayer(data.PlayerId)),
            (byte)NetGlobalEvent.PlayerReady => Check<PlayerReadyData>(data => CheckReady(data, message)),
            (byte)NetPlayerEvent.TeammatePing => Check<PingData>(data =>
                !IsPartner(sender) ? "it isn't the partner's"
                : CheckCell(data.Coords)),

            // Messages about the battle.
            (byte)NetGlobalEvent.RoundPreparationFinished =>
                message.Content == null ? CheckMaster() : WrongPayload(),
            (byte)NetPlayerEvent.BattleStarted => Check<PlayerStartBattleData>(data =>
                CheckMaster() ?? CheckMobs(data.Mobs)),
            (byte)NetPlayerEvent.RoundFinished => Check<PlayerEndRoundData>(data =>
                CheckMaster() ?? (data.RoundHistory.Count > 0 ? CheckResult(data.RoundResult, data.RoundHistory) : "nobody has won the round")),
            (byte)NetPlayerEvent.BattleFinish => Check<PlayerBattleFinishData>(data =>
                CheckMaster() ?? CheckResult(data.BattleResult, [.. data.RoundHistory, data.BattleWinnerType])),
            (byte)NetPlayerEvent.ResetSharedState => Check<ResetSharedStateData>(data => CheckMaster()
                ?? CheckRound(data.SharedState.RoundIndex)
                ?? data.SharedState.States.Select(state => CheckSquad(state.SquadInfo, isFromMaster: true) ?? CheckHand(state.ShopCards))
                    .FirstOrDefault(static fault => fault != null)),
            (byte)NetPlayerEvent.PingAccept => Check<PlayerPingAcceptData>(_ => CheckMaster()),
            (byte)NetGlobalEvent.PlayerPicked => Check<PlayerPickedData>(_ => CheckMaster()),
            (byte)NetGlobalEvent.RoundStarted => Check<PlayerStartRoundData>(data =>
                CheckMaster() ?? CheckRound(data.RoundIndex) ?? CheckHand(data.ShopData.Cards)),
            (byte)NetGlobalEvent.UpdateRoomInfo =>
                Check<UpdateRoomInfoData>(data => CheckMaster() ?? CheckSeats(data.Info.Players, message.SenderUid)),
            _ => "there is no such event",
        };

        string WrongPayload() => $"it carries {message.Content?.GetType().Name ?? "nothing"}";

        string? Check<T>(Func<T, string?> check) => message.Content is T data ? check(data) : WrongPayload();

        string? CheckMaster() => message.IsFromMaster ? null : "only the master may say it";

        string? CheckPlayer(int playerId) =>
            IsOwn(playerId, sender) || (message.IsFromMaster && !IsHere(playerId)) ? null : $"the sender isn't player {playerId}";
    }

    /// <summary>
    /// Whether a human player is in the room; always false offline. The master can't send messages in the name of such
    /// players.
    /// </summary>
    private bool IsHere(int playerId) => !rooms.OfflineMode && rooms.Players.Any(player => player.Uid == playerId);

    /// <summary>
    /// Checks the message in which a player announces themselves. The sender must have the seat that the message names,
    /// and each seat is accepted only once. Honest players send it when the battle's scene has loaded.
    /// </summary>
    private string? CheckReady(PlayerReadyData data, RoomMessage message)
    {
        if (Memory == null)
        {
            return "there is no battle yet";
        }

        var senderId = message.SenderId;
        if (data.PhotonUserId != senderId || data.PlayerId != message.SenderUid)
        {
            return "the sender names somebody else";
        }

        if (_room.FindSeat(data.PlayerId) is not { BotId: 0 } seat
            || data.IsBot || (int)data.Team != seat.TeamId || data.CoopOrder != seat.Order)
        {
            return $"player {data.PlayerId} has no such seat";
        }

        if (_seats.ContainsKey(senderId) || _seats.ContainsValue(seat))
        {
            return $"player {data.PlayerId} was ready before";
        }

        if (!storage.Bots.ContainsKey(data.ReplaceBotId))
        {
            return $"no bot {data.ReplaceBotId}";
        }

        if (((string[])[data.AvatarPath, data.AvatarFramePath, data.Version]).Any(static text => text.Length > LongestText)
            || data.CardInfos.Count > storage.Cards.Count)
        {
            return $"player {data.PlayerId} has too much to say";
        }

        if (data.CardInfos.Select(card => CheckCard(card.Id) ?? CheckLevel(card.Id, card.LevelIndex)).FirstOrDefault(fault => fault != null) is { } fault)
        {
            return fault;
        }

        if (_known.TryGetValue(data.PlayerId, out var known) && !IsDeckOf(known, data.CardInfos))
        {
            return $"player {data.PlayerId} has no such deck";
        }

        _seats[senderId] = seat;
        return null;
    }

    private bool IsDeckOf(KnownPlayer player, List<CardLevelInfo> deck) =>
        deck.Count <= storage.GameSettings.DeckSize && deck.DistinctBy(static card => card.Id).Count() == deck.Count
        && deck.TrueForAll(card => player.CardLevels.TryGetValue(card.Id, out var level) && card.LevelIndex <= level);

    private string? CheckCard(int cardId) => storage.Cards.ContainsKey(cardId) ? null : $"no card {cardId}";

    private string? CheckHand(List<ShopCard> hand) =>
        hand.Select(card => CheckCard(card.CardId) ?? CheckLevel(card.CardId, card.LevelIndex, isEndless: true)).FirstOrDefault(static fault => fault != null);

    private string? CheckLevel(int cardId, int level, bool isEndless = false) =>
        level >= 0 && (isEndless || level <= (storage.Cards[cardId].Rarity?.Upgrades.Count ?? 0)) ? null : $"card {cardId} has no level {level}";

    private string? CheckCell(Coords cell) => _field.IsInside(cell.Row, cell.Col) ? null : $"no cell {cell}";

    /// <summary>
    /// Checks the number of a round. Offline, there is no upper limit, because tutorial battles have their own number
    /// of rounds.
    /// </summary>
    private string? CheckRound(int index) =>
        index >= 0 && (index < storage.GameSettings.MaxRoundsCount || rooms.OfflineMode) ? null : $"no round {index}";

    private string? CheckMobs(List<MobData> mobs) =>
        mobs.Select(mob => CheckCell(mob.Coords)).FirstOrDefault(static fault => fault != null)
        ?? (mobs.DistinctBy(static mob => mob.Coords).Count() == mobs.Count ? null : "two mobs on one cell");

    /// <summary>
    /// Checks the cards, cells and levels of a squad. Each unit needs a cell of its own in the player's half of the
    /// field, and a level that players can reach. Units from the master may have a higher level, because they may
    /// belong to bots.
    /// </summary>
    private string? CheckSquad(List<SquadUnitInfo> squad, bool isFromMaster)
    {
        var taken = new HashSet<Coords>();
        foreach (var unit in squad)
        {
            if (CheckCard(unit.CardUnitId) is { } fault)
            {
                return fault;
            }

            if (!_field.IsInsideHalf(unit.Coords) || !taken.Add(unit.Coords))
            {
                return $"{unit.Coords} is off the field or taken";
            }

            if (CheckLevel(unit.CardUnitId, unit.LevelIndex, isFromMaster) is { } wrongLevel)
            {
                return wrongLevel;
            }
        }

        return null;
    }

    /// <summary>
    /// Checks new seats from the master. Until the first player has announced themselves, the master may give the seats
    /// of absent players to bots. All other seats must stay as they are. The bots must have the master's castle level,
    /// if that is known.
    /// </summary>
    private string? CheckSeats(List<RoomPlayerInfo> seats, int masterId)
    {
        if (_seats.Count > 0 || seats.Count != _room.Players.Count)
        {
            return "the seats are taken";
        }

        var castle = _known.GetValueOrDefault(masterId)?.CastleLevel;
        return _room.Players.Zip(seats).All(pair => IsSame(pair.First, pair.Second) || IsFilled(pair.First, pair.Second)) ? null : "impossible seats";

        static bool IsSame(RoomPlayerInfo seat, RoomPlayerInfo said) =>
            (seat.TeamId, seat.Order, seat.UserId, seat.BotId, seat.CastleLevel, seat.BaseCardsLevelIndex)
            == (said.TeamId, said.Order, said.UserId, said.BotId, said.CastleLevel, said.BaseCardsLevelIndex);

        bool IsFilled(RoomPlayerInfo seat, RoomPlayerInfo said) =>
            seat.BotId == 0 && !IsHere(seat.UserId) && seat.UserId != rooms.LocalPlayer.Uid && storage.Bots.ContainsKey(said.BotId)
            && (seat.TeamId, seat.Order, seat.BaseCardsLevelIndex) == (said.TeamId, said.Order, said.BaseCardsLevelIndex)
            && (seat.UserId <= 0 || seat.UserId == said.UserId) && (castle == null || said.CastleLevel == castle);
    }

    private bool IsPartner(RoomPlayerInfo? sender) =>
        sender != null
        && _seats.GetValueOrDefault(rooms.LocalPlayer.UserId) is { } own
        && sender != own
        && sender.TeamId == own.TeamId;
}
