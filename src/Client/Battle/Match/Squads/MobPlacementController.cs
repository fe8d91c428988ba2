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
    BattleManager battleManager, Storage storage, MobsManager mobsManager, SlotManager slotManager,
    BattleContext battleContext, SharedState state, BattlegroundView ground, Camera camera, Stage stage) : IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly CardInfoPress _press = new(storage);
    private PlacedMob? _showInfoMob;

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
                Arm(GetCell(position));
                break;
            case { Phase: TouchPhase.Moved, Position: var position }
                when _showInfoMob is { } mob && slotManager.GetCell(mob) != GetCell(position):
                ResetInfo();
                break;
            case { Phase: TouchPhase.Ended }:
                ResetInfo();
                break;
        }

        _press.Tick();
    }

    private void Arm(Coords cell)
    {
        if (battleManager.IsBattleUnitInfoDisabled.Value || !battleContext.Field.IsInside(cell.Row, cell.Col)
            || battleManager.Squad.Exists(unit => unit.Coords == cell)
            || battleManager.OpponentSquad.Exists(unit => unit.Coords == cell.Transpose(battleContext.Field)))
        {
            // If there is a unit on the cell, a long press shows the unit's details instead.
            return;
        }

        foreach (var mob in mobsManager.Mobs)
        {
            if (slotManager.GetCell(mob) == cell && storage.SpecialCells[mob.SpecialCellId] is { Conf.Card: { } card } special)
            {
                _showInfoMob = mob;
                _press.Begin(new BattleCardInfoContext(card) { SpecialCell = special });
                return;
            }
        }
    }

    private Coords GetCell(System.Numerics.Vector2 position) => ground.GetCoords(camera.ScreenToWorld(position));

    private void ResetInfo()
    {
        _showInfoMob = null;
        _press.End();
    }
}
