using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Simulation.Field;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Places cards at random moments, as people do. In half of the rounds, the last card comes at the last moment. In the
/// others, the player may report that they are ready.
/// </summary>
internal sealed class LatePlayer(
    Random random, Storage storage, SharedState state, Teams teams, PlayerManager player, SquadPlacementController placement, SlotManager slots)
{
    private const float LastMoment = 0.3f;

    /// <summary>Cell that partners compete for if <see cref="IsRival"/> is set.</summary>
    private static readonly Coords BestCell = new(1, 2);

    /// <summary>
    /// Times at which the player places a card, earliest first. Each is the number of seconds that are then left to
    /// place cards.
    /// </summary>
    private readonly Queue<float> _moments = [];
    private bool _isLate;
    private bool _saysReady;
    private bool _isActing;

    /// <summary>Whether the player places all cards at once and then reports that they are ready.</summary>
    public bool IsHasty { get; init; }

    /// <summary>
    /// Whether the player wants the same cell as their partner. The partner who is first takes it with their last card,
    /// at the last moment, and the other one with their first card, at once. So each takes it before they see the
    /// other's unit there.
    /// </summary>
    public bool IsRival { get; init; }

    /// <summary>
    /// Time left to place cards, in seconds. In co-op battles, it ends with the player's turn, and in duels with the
    /// preparation.
    /// </summary>
    private float Left => state.GetState(teams.Self) is { IsPicked: true } own ? own.PickTimer : state.PrepareTimer;

    public void Tick()
    {
        var isActing = state.IsPreparation && placement.IsEnabled && state.GetState(teams.Self) is { IsReadyForFight: false } own
            && (storage.Cards.Count > 0 && (own.IsPicked || !state.States.Exists(static other => other.IsPicked)));
        if (isActing && !_isActing)
        {
            Plan();
        }

        _isActing = isActing;
        if (!isActing || player.ShopData.Cards.Count == 0 && _moments.Count == 0)
        {
            return;
        }

        while (_moments.TryPeek(out var moment) && Left <= moment)
        {
            _moments.Dequeue();
            if (player.ShopData.Cards is [var card, ..])
            {
                Place(card);
            }

            if (_moments.Count == 0 && _saysReady)
            {
                _saysReady = false;
                Streams.Raise(NetGlobalEvent.FightReady, player.PlayerId);
                Streams.Raise(UiEvent.SquadManagementDisable);
            }
        }
    }

    private void Plan()
    {
        _moments.Clear();
        var count = player.ShopData.Cards.Count;
        var isFirst = state.GetState(teams.Teammate) is { WasPicked: false };
        var isHasty = IsHasty || (IsRival && !isFirst);
        _isLate = !isHasty && (IsRival || random.Next(2) == 0);
        _saysReady = isHasty || (!_isLate && random.Next(3) > 0);
        var moments = Enumerable.Range(0, count).Select(_ => isHasty ? Left : 1f + (random.NextSingle() * (Left - 1f))).OrderDescending().ToList();
        if (_isLate && count > 0)
        {
            moments[^1] = IsRival ? 0.05f : random.NextSingle() * LastMoment;
        }

        moments.ForEach(_moments.Enqueue);
    }

    private void Place(ShopCard card)
    {
        List<Coords> free =
        [
            .. from row in Enumerable.Range(0, slots.Rows)
               from col in Enumerable.Range(0, slots.Cols)
               let cell = new Coords(row, col)
               where !slots.IsBusyByMob(cell) && slots.FindUnit(cell) == null
               select cell,
        ];
        if (free.Count > 0)
        {
            var cell = IsRival && free.Contains(BestCell) && (!_isLate || _moments.Count == 0) ? BestCell : free[random.Next(free.Count)];
            Streams.Raise(UiEvent.BuyCardUnit, new BuyCardUnitInfo(storage.Cards[card.CardId], card) { Coords = cell });
        }
    }
}
