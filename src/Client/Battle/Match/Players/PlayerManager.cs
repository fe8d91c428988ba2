/*
 * Keeps the observable numbers of a battle for the local player's view and changes them in
 * response to events. Initialize subscribes the handlers, so no event has an effect before it. A
 * battle start sets the lives; a round start sets the castles' health and deals a hand; buying or
 * selling edits that hand and informs the master. These changes to the hand end in UpdateSummons,
 * which keeps Summons equal to the number of cards. The end of a battle hands the player's lives
 * to the battle context, and a reset zeroes the numbers.
 */
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Players;

/// <summary>The local player's lives, castle and cards in a battle, and the opponents' lives and castle.</summary>
public sealed class PlayerManager(BattleContext battleContext, Teams teams, Storage storage) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    /// <summary>
    /// Goes up and down with ReserveBuyCardUnit events and restarts from zero at each recount of
    /// the hand. With 5 cards in hand and 1 reserved, ReservedSummons is 4.
    /// </summary>
    private int _summonReserveCount;

    public ReactiveProperty<int> FullLifes { get; } = new(0);

    public ReactiveProperty<int> Lifes { get; } = new(0);

    public ReactiveProperty<int> FullOpponentLifes { get; } = new(0);

    public ReactiveProperty<int> OpponentLifes { get; } = new(0);

    /// <summary>
    /// Number of cards that the player can still place in this round. These are the cards in their hand.
    /// </summary>
    public ReactiveProperty<int> Summons { get; } = new(0);

    public ReactiveProperty<int> CastleHp { get; } = new(0);

    public ReactiveProperty<int> FullCastleHp { get; } = new(0);

    public ReactiveProperty<int> OpponentCastleHp { get; } = new(0);

    public ReactiveProperty<int> FullOpponentCastleHp { get; } = new(0);

    /// <summary>Cards in the player's hand.</summary>
    public ShopData ShopData { get; } = new();

    public int PlayerId => teams.Self.PlayerId;

    /// <summary>
    /// Number of cards that the player can still place, without those that are being dragged or placed.
    /// </summary>
    public int ReservedSummons => Summons.Value - _summonReserveCount;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
        Streams.Subscribe<PlayerStartBattleData>(NetPlayerEvent.BattleStarted, _ => OnBattleStarted()),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => OnBattleFinished()),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe<bool>(UiEvent.ReserveBuyCardUnit, isReserved => _summonReserveCount += isReserved ? 1 : -1),
        Streams.Subscribe<BuyCardUnitInfo>(UiEvent.BuyCardUnit, OnBuyCardUnit),
        Streams.Subscribe<ShopCard>(UiEvent.SellCardUnit, OnSellCardUnit));

    public void Dispose() => _subscriptions.Dispose();

    private void OnBattleStarted()
    {
        FullLifes.Value = battleContext.Rules.FullPlayerLives;
        // The player's lives come from the context and may be below the full number, whereas the
        // opponent's start at the full number.
        Lifes.Value = battleContext.PlayerLives;
        OpponentLifes.Value = battleContext.Rules.FullOpponentLives;
        FullOpponentLifes.Value = battleContext.Rules.FullOpponentLives;
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        // The message names the participant it is for; another participant's cards must not
        // replace the local hand.
        if (!teams.IsSelf(data.PlayerId))
        {
            return;
        }

        Log.Info($"#pve# PlayerManager.OnRoundStarted, data.ShopData.Cards.Count={data.ShopData.Cards.Count}");
        CastleHp.Value = battleContext.GetPlayerCastleHp(data.RoundIndex);
        // Current and full health get the same number, so a castle starts each round undamaged.
        FullCastleHp.Value = CastleHp.Value;
        OpponentCastleHp.Value = battleContext.GetOpponentCastleHp(data.RoundIndex);
        FullOpponentCastleHp.Value = OpponentCastleHp.Value;
        ShopData.Cards.Clear();
        ShopData.Cards.AddRange(data.ShopData.Cards);
        UpdateSummons();
    }

    private void OnBuyCardUnit(BuyCardUnitInfo info)
    {
        // Remove returns false if the card isn't in the hand, and then the purchase neither
        // reaches the master nor changes the count.
        if (ShopData.Cards.Remove(info.ShopCard))
        {
            Streams.Raise(NetMasterEvent.BuyCardUnit, BuyCardUnitData.Create(PlayerId, info.Card.Id));
            UpdateSummons();
        }
    }

    private void OnSellCardUnit(ShopCard shopCard)
    {
        ShopData.Cards.Add(shopCard);
        UpdateSummons();
        Streams.Raise(NetMasterEvent.SellCardUnit, SellCardUnitData.Create(PlayerId, shopCard));
    }

    private void UpdateSummons()
    {
        foreach (var card in ShopData.Cards)
        {
            if (!storage.Cards.ContainsKey(card.CardId))
            {
                Log.Error($"#logic# Cards #{card.CardId} in ShopData not found.");
            }
        }

        // Has to follow the loop above, or unknown cards would vanish without a log entry, and
        // precede the count, or Summons would include them.
        ShopData.Cards.RemoveAll(card => !storage.Cards.ContainsKey(card.CardId));
        Summons.Value = ShopData.Cards.Count;
        _summonReserveCount = 0;
    }

    private void OnBattleFinished()
    {
        ShopData.Cards.Clear();
        // Lifes has to be passed on before OnBattleReset sets it to 0.
        battleContext.SetPlayerLives(Lifes.Value);
    }

    private void OnBattleReset()
    {
        _summonReserveCount = 0;
        // A new counter has to be added to this list, or it keeps its value from the previous
        // battle.
        ReactiveProperty<int>[] values =
        [
            FullLifes, Lifes, FullOpponentLifes, OpponentLifes, Summons, CastleHp, FullCastleHp, OpponentCastleHp, FullOpponentCastleHp,
        ];
        foreach (var value in values)
        {
            value.Value = 0;
        }
    }
}
