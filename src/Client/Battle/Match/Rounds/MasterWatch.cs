using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Checks another player's messages while their game is the master, the client that leads the battle. The messages must
/// agree with the rules, the players' decks and this game's own fight.
/// </summary>
/// <remarks>
/// A message that fails the check is dropped, but has no other consequences. The master may be honest and the message
/// just late, because of a broken line. <see cref="RoundPatience"/> decides when to give up on a master.
/// </remarks>
public sealed class MasterWatch(
    BattleContext battleContext, BattleManager battleManager, Teams teams, SharedState state, BattleMemory memory, PlayerManager player,
    BattleController battleController, RoomMessageGate gate, MobsManager mobsManager, Storage storage)
    : IInitializable, IDisposable
{
    /// <summary>
    /// Longest interruption that a connection to a room survives by default, in seconds. After an interruption, a
    /// preparation or a fight may end this much earlier on the master than on this machine.
    /// </summary>
    private const float LongestCut = 10f;

    /// <summary>Whether the battle is decided, according to the lives and rounds that this game has counted.</summary>
    private bool IsDecided => state.Phase == RoundPhase.Decided
        && (player.Lifes.Value <= 0 || player.OpponentLifes.Value <= 0 || state.RoundHistory.Count >= battleContext.Rules.MaxRoundsCount);

    public void Initialize() => gate.Watch = this;

    public void Dispose()
    {
        if (gate.Watch == this)
        {
            gate.Watch = null;
        }
    }

    /// <summary>
    /// Whether a message can be true. Messages that don't come from the master, or that this game has sent itself,
    /// aren't checked.
    /// </summary>
    public bool Believes(RoomMessage message)
    {
        if (!message.IsFromMaster || message.SenderId == battleContext.Rooms.LocalPlayer.UserId || battleContext.Rooms.OfflineMode)
        {
            return true;
        }

        if (state.IsOver)
        {
            // The battle is over for this player, for example because they have given up. Messages about it may still
            // be waiting.
            return !IsAboutBattle(message.Code);
        }

        if (message.Content is PlayerEndRoundData result && state.Phase == RoundPhase.Decided && result.RoundHistory.SequenceEqual(state.RoundHistory))
        {
            // A new master repeats the latest result, because some players may not have received it.
            return false;
        }

        if (FindFault(message) is { } fault)
        {
            Log.Warning($"#{NetworkUtils.Tag}# The master's event {message.Code} isn't believed: {fault}");
            return false;
        }

        return true;
    }

    private static bool IsAboutBattle(byte code) => code is (byte)NetPlayerEvent.BattleStarted or (byte)NetPlayerEvent.RoundFinished
        or (byte)NetPlayerEvent.BattleFinish or (byte)NetPlayerEvent.ResetSharedState or (byte)NetGlobalEvent.RoundStarted
        or (byte)NetGlobalEvent.PlayerPicked or (byte)NetGlobalEvent.RoundPreparationFinished;

    private string? FindFault(RoomMessage message) => (message.Code, message.Content) switch
    {
        _ when IsAboutBattle(message.Code) && teams.Self == null => "not all players have come",

        // The message that starts the battle gives all players their full lives. A new master may repeat it, but only
        // before the first round.
        ((byte)NetPlayerEvent.BattleStarted, PlayerStartBattleData data) =>
            state.Phase != RoundPhase.None ? "the battle began before"
            : mobsManager.CanPlace(data.Mobs, battleManager.Players) ? null
            : $"there are too many mobs: {data.Mobs.Count}",
        ((byte)NetGlobalEvent.RoundStarted, PlayerStartRoundData data) => FindFault(data),
        ((byte)NetGlobalEvent.PlayerPicked, PlayerPickedData data) => FindFault(data, message),
        ((byte)NetGlobalEvent.RoundPreparationFinished, _) => FindFaultOfPreparationEnd(message.SaidAt),
        ((byte)NetPlayerEvent.RoundFinished, PlayerEndRoundData data) => FindFault(data),
        ((byte)NetPlayerEvent.BattleFinish, PlayerBattleFinishData data) => FindFault(data),
        _ => null,
    };

    private string? FindFault(PlayerStartRoundData data)
    {
        var seat = state.GetState(data.PlayerId);
        if (!state.HasBegun || IsDecided || data.RoundIndex != state.RoundHistory.Count || state.Phase == RoundPhase.Fighting
            || seat?.DealtRound == data.RoundIndex)
        {
            return $"round {data.RoundIndex} can't begin now";
        }

        if (teams.GetPlayer(data.PlayerId) is not { IsBot: false } dealt)
        {
            return null;
        }

        var hand = data.ShopData.Cards;
        if (hand.Find(card => !dealt.Deck.Any(own => own.CardId == card.CardId && own.LevelIndex == card.LevelIndex)) is { } foreign)
        {
            return $"player {data.PlayerId} has no such card in his deck: {foreign}";
        }

        // Two cards with the same id can't be on the field together.
        var squad = seat?.SquadInfo ?? [];
        if (hand.Exists(card => hand.Exists(other => other != card && other.UniqId == card.UniqId) || squad.Exists(unit => unit.UniqId == card.UniqId)))
        {
            return $"player {data.PlayerId} gets a card twice";
        }

        var given = GetGivenCards(dealt, data.RoundIndex);
        var left = seat == null ? 0 : int.Max(seat.CardsLeft, seat.ShopCards.Count);
        return hand.Count < given || hand.Count > given + left
            ? $"player {data.PlayerId} gets {hand.Count} cards, {given} and what he had left are his: {left}"
            : CanDeal(dealt, data, seat)
                ? null
                : $"player {data.PlayerId} gets the same card too often: {string.Join(' ', hand.Select(static card => card.CardId))}";
    }

    /// <summary>
    /// Whether the cards can be drawn from the player's deck. In a co-op battle this is checked only in the first
    /// round, because a new master doesn't count the cards that the previous one has dealt.
    /// </summary>
    private bool CanDeal(Player dealt, PlayerStartRoundData data, SharedPlayerStateInfo? seat)
    {
        int[] hand = [.. data.ShopData.Cards.Select(static card => card.CardId)];
        return data.RoundIndex == 0 ? ShopRoll.CanDeal(hand, [], dealt.Deck, 1)
            : battleContext.FightMode == FightMode.Coop || ShopRoll.CanDeal(hand, seat?.DealtCards ?? [], dealt.Deck, storage.GameSettings.SameUnitsLimit);
    }

    private int GetGivenCards(Player dealt, int round)
    {
        var rules = battleContext.Rules;
        return rules.GetPlayerStartRoundSummons(round, dealt.Seat with { Summons = 0 })
            + (round == 0 ? 0 : rules.GetFinishRoundSummons(LogicUtils.ToBattleResultType(state.RoundHistory[^1], dealt.Team), round - 1, isOpponent: false));
    }

    /// <summary>
    /// Checks a message that starts or ends a turn in a co-op battle. This player's turn may end only when they are
    /// ready or their time is up. A new master may end it earlier.
    /// </summary>
    private string? FindFault(PlayerPickedData data, RoomMessage message) =>
        battleContext.FightMode != FightMode.Coop ? "nobody takes turns here"
        : !teams.IsSelf(data.PlayerId) || data.IsPicked || memory.Own.WasReady || message.SenderId != memory.Own.Dealer ? null
        : memory.Own.TurnStartTime is not { } start ? "it isn't this player's turn"
        : FindTimeLeft(start, battleContext.Rules.GetPrepareDuration(state.RoundHistory.Count), message.SaidAt);

    private string? FindFaultOfPreparationEnd(int saidAt) =>
        !state.IsPreparation ? "no preparation is running"
        : memory.Own.WasReady || memory.Own.HadTurn ? null
        : FindTimeLeft(memory.Own.StartTime, battleContext.Rules.GetLongestPreparation(state.RoundIndex), saidAt);

    private string? FindTimeLeft(int start, float seconds, int saidAt)
    {
        var left = seconds - ((saidAt - start) / 1000f);
        return left <= LongestCut + LineDelay.GetLongest(battleContext.Rooms) ? null : $"this player has {left:F1} s left";
    }

    private string? FindFault(PlayerEndRoundData data)
    {
        if (state.Phase != RoundPhase.Fighting || battleController.FightTo(data.Frame) is not { } fight)
        {
            return "no fight is running";
        }

        var isBlue = teams.Self.Team == Team.Blue;
        var (full, fullOfOther) = (player.FullCastleHp.Value, player.FullOpponentCastleHp.Value);
        var winner = LogicUtils.GetWinnerType(
            LogicUtils.GetPercent(fight.BlueCastleHp, isBlue ? full : fullOfOther), LogicUtils.GetPercent(fight.RedCastleHp, isBlue ? fullOfOther : full));
        if (data.RoundHistory.Count != state.RoundHistory.Count + 1 || data.RoundHistory[^1] != winner
            || data.RoundResult != LogicUtils.ToBattleResultType(winner, teams.Self.Team))
        {
            return $"{winner} has won by frame {fight.Frame}, not {data.RoundHistory[^1]}";
        }

        // The surviving mobs also take part in the next fight, so they must be the same for all players.
        var mobs = fight.Units.Where(static unit => unit is { Team: Team.Mob, Hp: > 0 }).Select(static mob => (mob.UniqId, mob.Hp));
        if (!mobs.Order().SequenceEqual(data.Mobs.Select(static mob => (mob.Id, mob.Hp)).Order()))
        {
            return $"other mobs live at frame {fight.Frame}";
        }

        var isTimeUp = fight.Frame >= battleContext.Speed.GetFrames(battleContext.Rules.GetFightDuration(state.RoundHistory.Count) - LongestCut);
        return fight.BlueCastleHp <= 0 || fight.RedCastleHp <= 0 || fight.AbortReason != null || isTimeUp
            ? null
            : $"nothing has ended the fight by frame {fight.Frame}";
    }

    /// <summary>
    /// Checks the battle's result. In a duel, a victory is always accepted, because this is how a master gives up. In a
    /// co-op battle, a master who gives up only leaves.
    /// </summary>
    private string? FindFault(PlayerBattleFinishData data)
    {
        if (data.BattleResult == FightResultType.Victory && battleContext.FightMode != FightMode.Coop)
        {
            return null;
        }

        var (lives, livesOfOther) = (player.Lifes.Value, player.OpponentLifes.Value);
        var result = lives == livesOfOther ? FightResultType.Nobody : lives > livesOfOther ? FightResultType.Victory : FightResultType.Defeat;
        return IsDecided && data.BattleResult == result ? null : $"it is {lives} to {livesOfOther} after {state.RoundHistory.Count} rounds";
    }
}
