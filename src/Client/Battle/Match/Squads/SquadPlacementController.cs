using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>Puts bought cards on the field, and tells the room of the whole squad after each change.</summary>
public sealed class SquadPlacementController(BattleManager battleManager, PlayerManager playerManager, Teams teams)
    : IInitializable, IDisposable
{
    private readonly List<IDisposable> _subscriptions = [];
    private readonly CancellationTokenSource _gone = new();
    private int _roundIndex;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe<BuyCardUnitInfo>(UiEvent.BuyCardUnit, OnBuyCardUnit),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, battleManager.BreakStationaryUnits.Clear));

    public void Dispose()
    {
        _subscriptions.ForEach(subscription => subscription.Dispose());
        _gone.Cancel();
    }

    private void OnBuyCardUnit(BuyCardUnitInfo info)
    {
        var card = info.ShopCard;
        if (info.Coords.HasValue && !battleManager.Squad.Exists(unit => unit.Coords == info.Coords))
        {
            battleManager.Squad.Add(
                new SquadUnit(info.Card, card.UniqId, card.LevelIndex, playerManager.PlayerId, _roundIndex) { Coords = info.Coords });
            Announce().Forget("#logic# Telling of the squad");
        }
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (!teams.IsSelf(data.PlayerId))
        {
            return;
        }

        _roundIndex = data.RoundIndex;
        foreach (var unit in battleManager.Squad)
        {
            unit.IsStationary = unit.IsTeammateUnit || !battleManager.BreakStationaryUnits.Contains(unit.UniqId);
        }
    }

    private async Task Announce()
    {
        await Waits.WaitOneFrame(_gone.Token);
        Streams.Raise(NetGlobalEvent.SquadUpdate, SquadUpdateData.Create(
            playerManager.PlayerId, playerManager.Summons.Value,
            battleManager.Squad.Where(static unit => unit is { IsPreview: false, IsTeammateUnit: false }).Select(static unit => unit.Info)));
    }
}
