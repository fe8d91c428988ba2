using Kesh.Client.Battle.Match.Fights;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Runtime;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.Match.Rounds;

/// <summary>
/// Holds another player's game, which speaks for the battle as the room's master, to the rules, to the players' decks and to this game's
/// own fight.
/// </summary>
/// <remarks>What fails is left out, and brands nobody: a broken line brings honest words late. See <see cref="RoundPatience"/> for what ends a master.</remarks>
public sealed class MasterWatch(
    BattleContext battleContext, Teams teams, SharedState state, PlayerManager player, BattleController battleController, RoomMessageGate gate)
    : IInitializable, IDisposable
{
    /// <summary>Seconds of the longest cut that a room survives: by so much may the master's time be ahead of this game's.</summary>
    private const float LongestCut = 10f;

    private readonly List<IDisposable> _subscriptions = [];
    private readonly HashSet<int> _dealt = [];

    /// <summary>Cards that players had left when the last preparation ended.</summary>
    private readonly Dictionary<int, int> _left = [];
    private RoundPhase _phase;
    private int _roundsCount;
    private WinnerType _lastWinner;
    private bool _wasReady;

    /// <summary>By the service's clock: the master may say of the shared times what he wants, and nobody's line counts but his.</summary>
    private int _preparationStart;
    private string _dealer = "";
    private float _preparationSeconds;

    /// <summary>In pairs; none while it is another's turn.</summary>
    private int? _turnStart;
    private bool _hadTurn;
    private bool _hasBegun;
    private bool _isOver;

    /// <summary>By this game's own count.</summary>
    private bool IsDecided => _phase == RoundPhase.Decided
        && (player.Lifes.Value <= 0 || player.OpponentLifes.Value <= 0 || _roundsCount >= battleContext.Rules.MaxRoundsCount);

    public void Initialize()
    {
        gate.Watch = this;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => _isOver = true),
            Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset));
    }

    public void Dispose()
    {
        if (gate.Watch == this)
        {
            gate.Watch = null;
        }

        _subscriptions.ForEach(static subscription => subscription.Dispose());
    }

    /// <summary>Whether a message may be true. Whatever this game itself says is.</summary>
    public bool Believes(RoomMessage message)
    {
        if (!message.IsFromMaster || message.SenderId == battleContext.Rooms.LocalPlayer.UserId || battleContext.Rooms.OfflineMode)
        {
            return true;
        }

        if (_isOver)
        {
            // Who gave up hears how the others go on, but that battle is no longer his.
            return !IsAboutBattle(message.Code);
        }

        if (FindFault(message) is { } fault)
        {
            Log.Warning($"#{NetworkUtils.Tag}# The master's event {message.Code} isn't believed: {fault}");
            return false;
        }

        return true;
    }

    /// <summary>Takes down what an admitted message changes.</summary>
    public void Remember(RoomMessage message)
    {
        switch (message.Code, message.Content)
        {
            case ((byte)NetGlobalEvent.RoundStarted, PlayerStartRoundData data):
                if (_phase != RoundPhase.Preparing)
                {
                    (_phase, _wasReady, _hadTurn, _turnStart) = (RoundPhase.Preparing, false, false, null);
                    _dealt.Clear();
                }

                _dealer = message.SenderId;
                _dealt.Add(data.PlayerId);
                if (teams.IsSelf(data.PlayerId))
                {
                    // His time begins with his own cards, whenever the others get theirs.
                    _preparationStart = message.SaidAt;
                    _preparationSeconds = battleContext.Rules.GetLongestPreparation(data.RoundIndex);
                    _turnStart = data.IsPicked ? message.SaidAt : null;
                }

                break;
            case ((byte)NetPlayerEvent.BattleStarted, _):
                _hasBegun = true;
                break;
            case ((byte)NetGlobalEvent.PlayerPicked, PlayerPickedData data) when teams.IsSelf(data.PlayerId):
                _hadTurn |= !data.IsPicked;
                _turnStart = data.IsPicked ? message.SaidAt : null;
                break;
            case ((byte)NetGlobalEvent.FightReady, int playerId):
                _wasReady |= teams.IsSelf(playerId);
                break;
            case ((byte)NetGlobalEvent.RoundPreparationFinished, _):
                _phase = RoundPhase.Fighting;
                state.States.ForEach(entry => _left[entry.PlayerId] = entry.ShopCards.Count);
                break;
            case ((byte)NetPlayerEvent.RoundFinished, PlayerEndRoundData data):
                (_phase, _roundsCount, _lastWinner) = (RoundPhase.Decided, data.RoundHistory.Count, data.RoundHistory[^1]);
                break;
        }
    }

    private static bool IsAboutBattle(byte code) => code is (byte)NetPlayerEvent.BattleStarted or (byte)NetPlayerEvent.RoundFinished
        or (byte)NetPlayerEvent.BattleFinish or (byte)NetPlayerEvent.ResetSharedState or (byte)NetGlobalEvent.RoundStarted
        or (byte)NetGlobalEvent.PlayerPicked or (byte)NetGlobalEvent.RoundPreparationFinished;

    private string? FindFault(RoomMessage message) => (message.Code, message.Content) switch
    {
        _ when IsAboutBattle(message.Code) && teams.Self == null => "not all players have come",
        // With it all have their full lives. A new master may say it again as long as no round has begun.
        ((byte)NetPlayerEvent.BattleStarted, _) => _phase == RoundPhase.None ? null : "the battle began before",
        ((byte)NetGlobalEvent.RoundStarted, PlayerStartRoundData data) => FindFault(data),
        ((byte)NetGlobalEvent.PlayerPicked, PlayerPickedData data) => FindFault(data, message),
        ((byte)NetGlobalEvent.RoundPreparationFinished, _) => FindFaultOfPreparationEnd(message.SaidAt),
        ((byte)NetPlayerEvent.RoundFinished, PlayerEndRoundData data) => FindFault(data),
        ((byte)NetPlayerEvent.BattleFinish, PlayerBattleFinishData data) => FindFault(data),
        _ => null,
    };

    private string? FindFault(PlayerStartRoundData data)
    {
        if (!_hasBegun || IsDecided || data.RoundIndex != _roundsCount || _phase == RoundPhase.Fighting
            || (_phase == RoundPhase.Preparing && _dealt.Contains(data.PlayerId)))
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

        // Cards of one id can't stand on the field together.
        var squad = state.GetState(data.PlayerId)?.SquadInfo ?? [];
        if (hand.Exists(card => hand.Exists(other => other != card && other.UniqId == card.UniqId) || squad.Exists(unit => unit.UniqId == card.UniqId)))
        {
            return $"player {data.PlayerId} gets a card twice";
        }

        var given = GetGivenCards(dealt, data.RoundIndex);
        var left = int.Max(_left.GetValueOrDefault(data.PlayerId), state.GetState(data.PlayerId)?.ShopCards.Count ?? 0);
        return hand.Count >= given && hand.Count <= given + left ? null : $"player {data.PlayerId} gets {hand.Count} cards, {given} and what he had left are his: {left}";
    }

    private int GetGivenCards(Player dealt, int round)
    {
        var rules = battleContext.Rules;
        return rules.GetPlayerStartRoundSummons(round, dealt.Seat with { Summons = 0 })
            + (round == 0 ? 0 : rules.GetFinishRoundSummons(LogicUtils.ToBattleResultType(_lastWinner, dealt.Team), round - 1, isOpponent: false));
    }

    /// <summary>
    /// In pairs a turn ends when its player is ready, or with its time. Who follows the master that dealt the cards knows only what is left of
    /// the preparation, and may end one sooner.
    /// </summary>
    private string? FindFault(PlayerPickedData data, RoomMessage message) =>
        battleContext.FightMode != FightMode.Coop ? "nobody takes turns here"
        : !teams.IsSelf(data.PlayerId) || data.IsPicked || _wasReady || message.SenderId != _dealer ? null
        : _turnStart is not { } start ? "it isn't this player's turn"
        : FindTimeLeft(start, battleContext.Rules.GetPickDuration(_roundsCount), message.SaidAt);

    private string? FindFaultOfPreparationEnd(int saidAt) =>
        _phase != RoundPhase.Preparing || !_dealt.Contains(teams.Self.PlayerId) ? "no preparation is running"
        : _wasReady || _hadTurn ? null
        : FindTimeLeft(_preparationStart, _preparationSeconds, saidAt);

    private string? FindTimeLeft(int start, float seconds, int saidAt)
    {
        var left = seconds - ((saidAt - start) / 1000f);
        return left <= LongestCut + LineDelay.GetLongest(battleContext.Rooms) ? null : $"this player has {left:F1} s left";
    }

    private string? FindFault(PlayerEndRoundData data)
    {
        if (_phase != RoundPhase.Fighting || battleController.FightTo(data.Frame) is not { } fight)
        {
            return "no fight is running";
        }

        var isBlue = teams.Self.Team == Team.Blue;
        var (full, fullOfOther) = (player.FullCastleHp.Value, player.FullOpponentCastleHp.Value);
        var winner = LogicUtils.GetWinnerType(
            LogicUtils.GetPercent(fight.BlueCastleHp, isBlue ? full : fullOfOther), LogicUtils.GetPercent(fight.RedCastleHp, isBlue ? fullOfOther : full));
        if (data.RoundHistory.Count != _roundsCount + 1 || data.RoundHistory[^1] != winner || data.RoundResult != LogicUtils.ToBattleResultType(winner, teams.Self.Team))
        {
            return $"{winner} has won by frame {fight.Frame}, not {data.RoundHistory[^1]}";
        }

        // All later fights go on with them.
        var mobs = fight.Units.Where(static unit => unit is { Team: Team.Mob, Hp: > 0 }).Select(static mob => (mob.UniqId, mob.Hp));
        if (!mobs.Order().SequenceEqual(data.Mobs.Select(static mob => (mob.Id, mob.Hp)).Order()))
        {
            return $"other mobs live at frame {fight.Frame}";
        }

        var isTimeUp = fight.Frame >= battleContext.Speed.GetFrames(battleContext.Rules.GetFightDuration(_roundsCount) - LongestCut);
        return fight.BlueCastleHp <= 0 || fight.RedCastleHp <= 0 || fight.AbortReason != null || isTimeUp
            ? null
            : $"nothing has ended the fight by frame {fight.Frame}";
    }

    /// <summary>A master who gives up says so before he leaves.</summary>
    private string? FindFault(PlayerBattleFinishData data)
    {
        if (data.BattleResult == FightResultType.Victory)
        {
            return null;
        }

        var (lives, livesOfOther) = (player.Lifes.Value, player.OpponentLifes.Value);
        var result = lives == livesOfOther ? FightResultType.Nobody : lives > livesOfOther ? FightResultType.Victory : FightResultType.Defeat;
        return IsDecided && data.BattleResult == result ? null : $"it is {lives} to {livesOfOther} after {_roundsCount} rounds";
    }

    private void OnBattleReset()
    {
        (_phase, _roundsCount, _lastWinner, _wasReady, _hasBegun, _isOver) = (RoundPhase.None, 0, WinnerType.Nobody, false, false, false);
        _dealt.Clear();
        _left.Clear();
    }
}
