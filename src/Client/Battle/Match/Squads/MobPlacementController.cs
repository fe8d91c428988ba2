/*
 * Turns a touch held on a mob into a request for its details while the round is being prepared.
 * Each tick reads the field touch: a touch that begins on a mob starts the press, moving away or
 * letting go ends it, and the press then gets its own tick. The end of the preparation or of the
 * battle also resets it through events, because ticks outside the preparation return early.
 */
using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.View;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>Shows a mob's details after a long press during the preparation.</summary>
public sealed class MobPlacementController(
    BattleManager battleManager, Storage storage, FigureFinder figures, BattleContext battleContext, SharedState state,
    BattlegroundView ground, Camera camera, Stage stage) : IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CardInfoPress _press = new(storage);

    /// <summary>Cell on which the press of a mob began; null if no mob is pressed.</summary>
    private Coords? _pressed;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, ResetInfo),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => ResetInfo()));

    public void Dispose() => _subscriptions.Dispose();

    public void Tick()
    {
        if (state is not { IsPreparation: true, IsOver: false })
        {
            return;
        }

        // The press gets no tick in this state either, so a hold doesn't advance through this
        // method until the wait is over.
        if (battleContext.WaitingForMaster.Value)
        {
            // Ignore touches, but end a press when the player lets go.
            if (stage.GetFieldTouch() is { Phase: TouchPhase.Ended })
            {
                ResetInfo();
            }

            return;
        }

        switch (stage.GetFieldTouch())
        {
            case { Phase: TouchPhase.Began, Position: var position }:
                OnTouchBegan(position);
                break;
            // Movement within the starting cell keeps the press alive. Entering another cell ends
            // it, as does dragging a unit, even if the pointer is still in that cell.
            case { Phase: TouchPhase.Moved, Position: var position }
                when _pressed != null && (_pressed != GetCell(position) || battleManager.Squad.Exists(static unit => unit.IsDragging)):
                ResetInfo();
                break;
            case { Phase: TouchPhase.Ended }:
                ResetInfo();
                break;
        }

        _press.Tick();
    }

    private void OnTouchBegan(Vector2 position)
    {
        // A unit drawn in front of the mob is found instead, and then no press begins. The lookup
        // by id relies on MobsManager.Place, which drops mobs of unknown kinds.
        if (!battleManager.IsBattleUnitInfoDisabled.Value && figures.Find(camera.ScreenToWorld(position)) is { Mob: { } mob }
            && storage.SpecialCells[mob.SpecialCellId] is { Conf.Card: { } card } special)
        {
            // Store the cell under the pointer, not the mob's own: a tall mob can be touched in
            // front of another cell, and comparing with its own cell would end the press at the
            // first movement.
            _pressed = GetCell(position);
            _press.Begin(new BattleCardInfoContext(card) { SpecialCell = special });
        }
    }

    private Coords GetCell(Vector2 position) => ground.GetCoords(camera.ScreenToWorld(position));

    /// <summary>
    /// Also runs when no mob is pressed, for example whenever a touch ends.
    /// </summary>
    private void ResetInfo()
    {
        _pressed = null;
        _press.End();
    }
}
