using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Adds the partner's units to the player's half of the field in co-op battles. The player can't move these units. Also
/// keeps track of the partner's hand.
/// </summary>
public sealed class SquadTeammateController(
    BattleManager battleManager, SlotManager slotManager, Teams teams, SharedState state, Storage storage) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];

    /// <summary>Raised when the partner has placed a unit.</summary>
    public event Action<SquadUnit>? Added;

    /// <summary>Raised when the partner has moved a unit to another cell.</summary>
    public event Action<SquadUnit>? Moved;

    /// <summary>Raised when the partner has taken a unit back into their hand.</summary>
    public event Action<SquadUnit>? Removed;

    /// <summary>Cards in the partner's hand.</summary>
    public ShopData Shop { get; } = new();

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => Shop.Cards.Clear()),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe<SquadUpdateData>(NetGlobalEvent.SquadUpdate, OnSquadUpdate));

    public void Dispose() => _subscriptions.Dispose();

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (teams.IsTeammate(data.PlayerId))
        {
            Shop.Cards.Clear();
            Shop.Cards.AddRange(data.ShopData.Cards.Where(card => storage.Cards.ContainsKey(card.CardId)));
        }
    }

    private void OnSquadUpdate(SquadUpdateData data)
    {
        if (!teams.IsTeammate(data.PlayerId))
        {
            return;
        }

        var gone = battleManager.Squad.FindAll(
            unit => unit.IsTeammateUnit && !data.Squad.Exists(info => info.UniqId == unit.UniqId));
        foreach (var info in data.Squad)
        {
            if (battleManager.Squad.Find(unit => unit.IsTeammateUnit && unit.UniqId == info.UniqId) is not { } unit)
            {
                Add(info);
            }
            else if (unit.Coords != info.Coords)
            {
                unit.Coords = info.Coords;
                Moved?.Invoke(unit);
            }
        }

        foreach (var unit in gone)
        {
            battleManager.Squad.Remove(unit);
            Shop.Cards.Add(unit.ScreenCardInfo.ShopCard);
            Removed?.Invoke(unit);
        }

        slotManager.UpdateSlots();
    }

    private void Add(SquadUnitInfo info)
    {
        // If the card isn't known from the partner's hand, create it from the unit.
        var offer = Shop.Cards.Find(card => card.UniqId == info.UniqId)
            ?? new ShopCard { UniqId = info.UniqId, CardId = info.CardUnitId, LevelIndex = info.LevelIndex };
        Shop.Cards.Remove(offer);
        var unit = new SquadUnit(new ScreenCardInfo(storage.Cards[info.CardUnitId], offer), info.OwnerId, state.RoundIndex)
        {
            Coords = info.Coords, IsStationary = true, IsTeammateUnit = true,
        };
        battleManager.Squad.Add(unit);
        Added?.Invoke(unit);
        Streams.Raise(UiEvent.TeammateCardBuy);
    }
}
