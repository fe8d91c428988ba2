/*
 * Carries the opponents' squad from one fight over to the next preparation. When a preparation
 * ends, the units are stored in _fighting. The fade-out event then runs Reveal, which removes the
 * old views and moves the stored units into Shown. They stay without views until the player's next
 * RoundStarted, which creates ghost views and a SquadField with their buffs; touches read that
 * field. Shown is BattleManager's own list, so it is changed in place.
 */
using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Match.Reveal;

/// <summary>
/// During the preparation, shows the opponents' units as they were at the start of the latest fight. Later changes stay
/// hidden until the next fight begins. A long press shows a unit's details.
/// </summary>
public sealed class OpponentSquadController(
    BattleManager battleManager, FigureFinder figures, Storage storage, FightContent fightContent, BattleContext battleContext,
    Teams teams, SharedState state, UnitViewServices services, Camera camera, Stage stage) : IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CardInfoPress _press = new(storage);

    private CancellationTokenSource _reveal = new();
    /// <summary>
    /// Null until a squad has been shown and again after a reset; touches then open nothing.
    /// </summary>
    private SquadField? _fieldInfo;

    /// <summary>The opponents' units in the latest fight.</summary>
    private List<OpponentSquadUnit> _fighting = [];

    private List<OpponentSquadUnit> Shown => battleManager.OpponentSquad;

    public void Initialize()
    {
        // This is a plain event outside _subscriptions, so Dispose has to detach it separately.
        services.Battleground.Reshaped += OnReshaped;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe(SyncEvent.BattleReset, OnBattleReset),
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => _press.End()),
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, OnRoundPreparationFinished),
            Streams.Subscribe<float>(UiEvent.PlayOpponentFadeOut, duration => Reveal(duration).Forget("#logic# Revealing the opponent")));
    }

    public void Dispose()
    {
        services.Battleground.Reshaped -= OnReshaped;
        _subscriptions.Dispose();
        _reveal.Cancel();
    }

    public void Tick()
    {
        // In round 0 there is no earlier fight whose units could be shown.
        if (state is not { IsPreparation: true, IsOver: false, RoundIndex: > 0 })
        {
            return;
        }

        if (battleContext.WaitingForMaster.Value)
        {
            // Ignore touches, but end a press when the player lets go.
            if (stage.GetFieldTouch() is { Phase: TouchPhase.Ended })
            {
                _press.End();
            }

            return;
        }

        switch (stage.GetFieldTouch())
        {
            case { Phase: TouchPhase.Began, Position: var position }:
                OnTouchBegan(position);
                break;
            case { Phase: TouchPhase.Ended }:
                _press.End();
                break;
        }

        _press.Tick();
    }

    private void OnTouchBegan(Vector2 position)
    {
        if (!battleManager.IsBattleUnitInfoDisabled.Value && _fieldInfo is { } field
            && figures.Find(camera.ScreenToWorld(position)) is { Opponent: { } unit })
        {
            // The field is indexed with the unit's own coordinates; only PutOnCell transposes
            // them. The stored buff factor is an addition, so 0.25 becomes 1.25.
            var slot = field[unit.Coords];
            _press.Begin(new BattleCardInfoContext(unit.Card)
            {
                LevelIndex = unit.Info.LevelIndex, BuffCount = slot.BuffCount, BuffFactor = slot.BuffFactor + 1f,
            });
        }
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        // Only the message for this player counts, so that those for others don't build the views
        // again.
        if (!teams.IsSelf(data.PlayerId) || data.RoundIndex == 0 || Shown.Count == 0)
        {
            return;
        }

        // The field needs the whole squad, so build it before the loop reads the buff count of
        // each cell.
        _fieldInfo = new SquadField(battleContext.Field, fightContent, Shown.Select(static unit => unit.Info.ToPlacedUnit()));
        foreach (var unit in Shown)
        {
            // Show overwrites unit.View, so release an earlier view first, or its reference would
            // be lost.
            Hide(unit);
            Show(unit, _fieldInfo[unit.Coords].BuffCount);
        }
    }

    private void OnRoundPreparationFinished()
    {
        _press.End();

        // Store the units now, not after the reveal. Squads that arrive in between are too late for this fight.
        _fighting =
        [
            .. from seat in state.States
               where !teams.IsTeammateOrSelf(seat.PlayerId)
               from info in seat.SquadInfo
               select new OpponentSquadUnit(storage.Cards[info.CardUnitId], info),
        ];
    }

    private void Show(OpponentSquadUnit unit, int buffCount)
    {
        var view = services.Pool.Get<UnitView>(services.Templates.Unit(unit.Card.Prefab));
        // Must be set before PutOnCell, which moves nothing while View is null.
        unit.View = view;
        view.Init(unit.Card);
        view.IsOpponent = true;
        view.UniqId = unit.Info.UniqId;
        view.SetMergeLevel(0);
        view.SetBuffFactor(1f);
        // The level affects the hit points only through the card's rarity. Without a rarity, the
        // card's own value is used.
        view.SetMaxHp(unit.Card.Rarity?.GetCurrentHp(unit.Card, unit.Info.LevelIndex) ?? unit.Card.Hp);
        view.ShowGhost();
        view.SetBuffCount(buffCount);
        PutOnCell(unit);
        view.Grow(services.Battleground.EndLeft);
    }

    private void PutOnCell(OpponentSquadUnit unit)
    {
        var cell = unit.Coords.Transpose(battleContext.Field);
        unit.View?.PutAt(services.Battleground.GetNormalViewPosition(cell.Row, cell.Col));
    }

    private void OnReshaped() => Shown.ForEach(PutOnCell);

    /// <summary>
    /// Hides the units of the previous fight. The next preparation shows those of the fight that begins now.
    /// </summary>
    private async Task Reveal(float duration)
    {
        var stop = _reveal.Token;
        // Before the first reveal nothing is shown yet, so there is no fade to wait for and the
        // lists are swapped at once.
        if (duration > 0f && Shown.Exists(static unit => unit.View != null))
        {
            Shown.ForEach(unit => unit.View?.FadeOut(duration));
            await Waits.WaitSeconds(duration, stop);
        }

        // Release the views before clearing the list, since its units hold the references to them.
        // The units added afterwards have no views until the next round starts.
        Shown.ForEach(Hide);
        Shown.Clear();
        Shown.AddRange(_fighting);
    }

    private void OnBattleReset()
    {
        // Cancel first, because a Reveal that is still waiting would otherwise refill Shown after
        // it is cleared below. The new source is needed because later reveals would get a token
        // that is already cancelled.
        _reveal.Cancel();
        _reveal = new CancellationTokenSource();
        Shown.ForEach(Hide);
        Shown.Clear();
        _fieldInfo = null;
    }

    private static void Hide(OpponentSquadUnit unit)
    {
        // A null View marks a hidden unit, so hiding it again does nothing.
        unit.View?.Release();
        unit.View = null;
    }
}
