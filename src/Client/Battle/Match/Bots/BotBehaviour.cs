using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Foundation.Debugging;
using Kesh.Content;
using Kesh.Content.Battle;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;
using R3;

namespace Kesh.Client.Battle.Match.Bots;

/// <summary>
/// Plays for a participant as a human would: it thinks for a while, places cards and reports that it is ready. Every
/// participant has a bot, even a human. The bot only observes the battle until it is activated.
/// </summary>
public sealed class BotBehaviour(
    BattleContext battleContext, Storage storage, FightContent fightContent, Teams teams, SharedState sharedState,
    MobsManager mobsManager, Tweaks tweaks) : IDisposable
{
    private const int Rehearsals = 8;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly CancellationTokenSource _gone = new();

    // Damage to the castles in the latest fight, by column as the bot's team sees the field. The first dictionary is
    // for damage by the bot's own side, the second for all other damage. OnBattleUnitDamaged decides which team counts
    // as the bot's side.
    private readonly Dictionary<int, int> _selfDamagedCols = [];
    private readonly Dictionary<int, int> _opponentDamagedCols = [];
    private Bot _bot = null!;
    private Player _player = null!;
    private BotPlacement _placement = null!;
    private List<SquadUnitInfo> _squad = [];
    private SquadField _field = null!;
    private IDisposable? _whileActivated;
    private CancellationTokenSource? _performing;
    private bool _considersWin;
    private bool _considersLoss;
    private bool _smilesDisabled;
    private bool _localSmileShown;

    private bool IsActivated => _whileActivated != null;

    public void Init(Bot bot, Player player)
    {
        (_bot, _player) = (bot, player);
        _placement = new BotPlacement(bot, storage.BotSettings, battleContext.Field);
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, OnRoundPreparationFinished),
            Streams.Subscribe<PlayerPickedData>(NetGlobalEvent.PlayerPicked, OnPlayerPicked),
            Streams.Subscribe<BattleUnitDamageInfo>(SyncEvent.BattleUnitDamage, OnBattleUnitDamaged));
    }

    /// <param name="squad">
    /// Units that the participant has already placed; null to keep those that the bot knows.
    /// </param>
    public void Activate(List<SquadUnitInfo>? squad)
    {
        if (IsActivated)
        {
            return;
        }

        Log.Info($"#logic# Activate bot for player {_player.PlayerId}");
        _whileActivated = Streams.Subscribe(UiEvent.LocalSmileShown, OnLocalSmileShown);
        _squad = squad ?? _squad;

        if (_player.Deck.FirstOrDefault()?.Card is { } card)
        {
            Rehearse(card);
        }
    }

    public void Deactivate()
    {
        _whileActivated?.Dispose();
        _whileActivated = null;
        StopPerforming();
    }

    public void Dispose()
    {
        _subscriptions.Dispose();
        _gone.Cancel();
        Deactivate();
    }

    /// <summary>Starts the bot's turn, unless it is already running.</summary>
    public void Perform()
    {
        if (_performing == null)
        {
            _performing = new CancellationTokenSource();
            PerformOnce(_performing).Forget($"#bot# The turn of {_player.PlayerId}");
        }
    }

    private static bool Chance(float possibility) => RandomUtils.TryChanceNormalized(possibility);

    /// <summary>
    /// Runs the bot's code in advance, because the first time takes some milliseconds. At the start of a battle, the
    /// splash window hides this delay. It runs several times because random choices decide which code is used.
    /// </summary>
    private void Rehearse(Cards card)
    {
        var squad = _squad;
        _squad = [new SquadUnitInfo { CardUnitId = card.Id, Coords = new Coords(0, 0) }];
        DropUnknownCards();
        for (var i = 0; i < Rehearsals; i++)
        {
            TryPlace(new ShopCard { CardId = card.Id }, _selfDamagedCols, out _);
        }

        battleContext.Rooms.Payloads.Encode(GetSquadUpdate());
        _squad = squad;
        UpdateField();
    }

    private void StopPerforming()
    {
        _performing?.Cancel();
        _performing = null;
    }

    private async Task PerformOnce(CancellationTokenSource performing)
    {
        try
        {
            await PlaceUnits(performing.Token);
        }
        finally
        {
            if (_performing == performing)
            {
                _performing = null;
            }
        }
    }

    private async Task PlaceUnits(CancellationToken stop)
    {
        var settings = storage.GameSettings;
        var isCoop = battleContext.FightMode == FightMode.Coop;
        _smilesDisabled = true;
        for (var i = 0; i < _squad.Count; i++)
        {
            _squad[i] = _squad[i] with { IsStationary = true };
        }

        await Waits.WaitSecondsRealtime(
            isCoop ? settings.BotThinkingTime.GetRandom() : settings.BotFightUndoDelay.GetRandom(), stop);
        DropUnknownCards();
        if (teams.IsSelf(_player.PlayerId))
        {
            await PlaceByHand(stop);
        }
        else
        {
            while (TryBuy(out var unit))
            {
                Add(unit);
                if (isCoop)
                {
                    SendSquad();
                    await Waits.WaitSecondsRealtime(settings.BotThinkingTime.GetRandom(), stop);
                }
            }

            if (!isCoop)
            {
                SendSquad();
            }
        }

        Streams.Raise(NetGlobalEvent.FightReady, _player.PlayerId);
    }

    private void DropUnknownCards()
    {
        foreach (var card in _player.ShopData.Cards.Where(card => !storage.Cards.ContainsKey(card.CardId)))
        {
            Log.Error($"#logic# Cards #{card.CardId} in ShopData not found.");
        }

        _player.ShopData.Cards.RemoveAll(card => !storage.Cards.ContainsKey(card.CardId));
    }

    private bool TryBuy(out SquadUnitInfo unit)
    {
        unit = default;
        if (Order(_player.ShopData.Cards.Take(_player.Summons.Value)).FirstOrDefault() is not { } offer
            || !TryPlace(offer, GetDamagedCols(), out unit))
        {
            return false;
        }

        _player.OnBuyCardUnit(offer.CardId);
        return true;
    }

    /// <summary>
    /// Places the cards of the local player through the same events as a human would, so that the squad counts as the
    /// player's own.
    /// </summary>
    private async Task PlaceByHand(CancellationToken stop)
    {
        foreach (var offer in Order(sharedState.GetState(_player)?.ShopCards ?? []).ToArray())
        {
            if (TryPlace(offer, GetDamagedCols(), out var unit))
            {
                Add(unit);
                Streams.Raise(
                    UiEvent.BuyCardUnit,
                    new BuyCardUnitInfo(storage.Cards[offer.CardId], offer) { Coords = unit.Coords });
            }
        }

        // The squad is sent in the frame after its last change, so wait for that.
        await Waits.WaitFrames(2, stop);
    }

    private IEnumerable<ShopCard> Order(IEnumerable<ShopCard> offers) =>
        offers.OrderBy(offer => BotPlacement.NeedsCompany(storage.Cards[offer.CardId]));

    private bool TryPlace(ShopCard offer, Dictionary<int, int>? damagedCols, out SquadUnitInfo unit)
    {
        UpdateField();
        var cell = offer.HasCoordValue && BotPlacement.IsFree(offer.Coords, _field, IsBusyByMob)
            ? offer.Coords
            : _placement.CalcCoords(storage.Cards[offer.CardId], _field, IsBusyByMob, damagedCols);
        unit = new SquadUnitInfo
        {
            UniqId = offer.UniqId, CardUnitId = offer.CardId, LevelIndex = offer.LevelIndex, OwnerId = _player.PlayerId,
            Coords = cell,
        };
        return cell.HasValue;
    }

    private void Add(SquadUnitInfo unit)
    {
        var cell = unit.Coords;
        var isBusy = IsBusyByMob(cell);
        if (isBusy)
        {
            Log.Error("#bot# Incorrect select coords...");
        }

        if (tweaks.EnableAdvansedBotLogs)
        {
            var (isOther, isTurned) = (_player.Team != teams.Self.Team, !battleContext.NormalAutoPositions);
            var logicCell = isOther == isTurned ? cell : cell.Transpose(battleContext.Field);
            Log.Info(
                $"#bot# #{_bot.Id} ({_player.Nick}) [R:{sharedState.RoundIndex}] add unit {unit.UniqId} at {cell}, "
                + $"busyByMobs={isBusy}, notSelfTeam={isOther}, transposeMob={isTurned}, checkCoords={logicCell}");
        }

        _squad.Add(unit);
    }

    private void SendSquad() => Streams.Raise(NetGlobalEvent.SquadUpdate, GetSquadUpdate());

    private SquadUpdateData GetSquadUpdate() => SquadUpdateData.Create(_player.PlayerId, _player.Summons.Value, _squad);

    /// <summary>
    /// Updates what the bot knows about its half of the field. Partners share this half, so the partner's units are
    /// included.
    /// </summary>
    private void UpdateField()
    {
        // The partner may have taken a cell before the bot. Then the bot's unit has got another one.
        var known = sharedState.GetState(_player)?.SquadInfo ?? [];
        _squad = _squad.ConvertAll(unit => known.Find(other => other.UniqId == unit.UniqId) is { Coords.HasValue: true } own
            ? unit with { Coords = own.Coords }
            : unit);
        var partner = sharedState.GetState(teams.GetTeammate(_player))?.SquadInfo ?? [];
        _field = new SquadField(battleContext.Field, fightContent, _squad.Concat(partner).Select(unit => unit.ToPlacedUnit()));
    }

    private bool IsBusyByMob(Coords cell) => mobsManager.IsBusyByMob(cell, _player.Team);

    private Dictionary<int, int>? GetDamagedCols() => LogicUtils.IsWinner(sharedState.RoundHistory.LastOrDefault(), _player)
        ? (_considersWin ? _selfDamagedCols : null)
        : (_considersLoss ? _opponentDamagedCols : null);

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        // There can be a message for each player. Bots react only to the one for the local player.
        if (!teams.IsSelf(data.PlayerId))
        {
            return;
        }

        _considersWin = Chance(_bot.PRoundWin);
        _considersLoss = Chance(_bot.PRoundLoss);
        if (IsActivated && battleContext.CanBotPerform(_player))
        {
            Perform();
        }
    }

    private void OnPlayerPicked(PlayerPickedData data)
    {
        if (data.PlayerId != _player.PlayerId)
        {
            return;
        }

        if (!data.IsPicked)
        {
            // The bot's turn is over. If it continued during the partner's turn, the two players could choose the same
            // cell.
            StopPerforming();
        }
        else if (IsActivated && !WaitsForTutorial())
        {
            Perform();
        }
    }

    private bool WaitsForTutorial() =>
        teams.IsTeammate(_player.PlayerId)
        && battleContext.Phase?.Rounds.ElementAtOrDefault(sharedState.RoundIndex) is { DelayTeammateLogic: true };

    private void OnBattleUnitDamaged(BattleUnitDamageInfo info)
    {
        if (info is { Receiver: null, Attacker: { } attacker })
        {
            // A bot that plays for the local player belongs to the player's side. All other bots count as opponents
            // here, even the partner's.
            var side = teams.IsSelf(_player.PlayerId) ? teams.Self.Team : LogicUtils.Invert(teams.Self.Team);
            var cols = attacker.Team == side ? _selfDamagedCols : _opponentDamagedCols;
            var col = BotPlacement.GetOwnCol(info.LogicCol, _player.Team, battleContext.Field);
            cols[col] = cols.GetValueOrDefault(col) + info.TakenDamage;
        }
    }

    private void OnRoundPreparationFinished()
    {
        _smilesDisabled = _localSmileShown = false;
        _selfDamagedCols.Clear();
        _opponentDamagedCols.Clear();
        if (IsActivated && Chance(_bot.EmojiPossibility))
        {
            SendSmileLater(_bot.EmojiWaitingTime, unlessAnswered: true).Forget("#bot# An emoji");
        }
    }

    private void OnLocalSmileShown()
    {
        _localSmileShown = true;
        if (Chance(_bot.EmojiPossibility))
        {
            SendSmileLater(SharedRandom.Range(1f, 3f), unlessAnswered: false).Forget("#bot# An emoji");
        }
    }

    private async Task SendSmileLater(float seconds, bool unlessAnswered)
    {
        await Waits.WaitSecondsRealtime(seconds, _gone.Token);
        if (IsActivated && !(unlessAnswered && _localSmileShown) && !_smilesDisabled && !battleContext.IsTutorialFight
            && storage.Emojis.Count > 0)
        {
            Streams.Raise(
                NetGlobalEvent.SendSmile, SendSmileData.Create(_player.PlayerId, storage.Emojis.GetRandom().Id));
        }
    }
}
