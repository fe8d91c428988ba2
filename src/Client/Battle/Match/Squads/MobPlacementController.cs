using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>In a preparation, a long press on a mob tells about it.</summary>
public sealed class MobPlacementController(
    BattleManager battleManager, Storage storage, MobsManager mobsManager, BattleContext battleContext, BattlegroundView ground,
    Camera camera, Stage stage) : IInitializable, ITickable, IDisposable
{
    private readonly List<IDisposable> _subscriptions = [];
    private bool _enabled;
    private bool _isBattleFinished;
    private float _showCardInfoTimer = -1f;
    private PlacedMob? _showInfoMob;

    public void Initialize() => Streams.AddRange(
        _subscriptions,
        Streams.Subscribe(SyncEvent.BattleReset, () =>
        {
            _enabled = _isBattleFinished = false;
            ResetInfo();
        }),
        Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => _isBattleFinished = true),
        Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, _ => _enabled = true),
        Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, () =>
        {
            _enabled = false;
            ResetInfo();
        }));

    public void Dispose() => _subscriptions.ForEach(subscription => subscription.Dispose());

    public void Tick()
    {
        if (battleContext.WaitingForMaster.Value || !_enabled)
        {
            return;
        }

        switch (stage.Pointers.Touch)
        {
            case { Phase: TouchPhase.Began, Position: var position }:
                Arm(GetCell(position));
                break;
            case { Phase: TouchPhase.Moved, Position: var position }
                when _showInfoMob is { } mob && GetLocalCell(mob) != GetCell(position):
                ResetInfo();
                break;
            case { Phase: TouchPhase.Ended }:
                ResetInfo();
                break;
        }

        if (_showCardInfoTimer.IsTimerComplete() && !_isBattleFinished && _showInfoMob is { } pressed)
        {
            var cell = storage.SpecialCells[pressed.SpecialCellId];
            if (cell.Conf.Card is { } card)
            {
                ScreenType.BattleCardInfo.Open(new BattleCardInfoContext(card) { SpecialCell = cell });
            }
        }
    }

    private void Arm(Coords cell)
    {
        if (battleManager.IsBattleUnitInfoDisabled.Value || !battleContext.Field.IsInside(cell.Row, cell.Col)
            || battleManager.Squad.Exists(unit => unit.Coords == cell)
            || battleManager.OpponentSquad.Exists(unit => unit.Coords == cell.Transpose(battleContext.Field)))
        {
            // A unit's own press tells about the unit.
            return;
        }

        foreach (var mob in mobsManager.Mobs)
        {
            if (GetLocalCell(mob) == cell)
            {
                _showInfoMob = mob;
                _showCardInfoTimer = storage.GameSettings.CardInfoLongTapDelay;
                return;
            }
        }
    }

    private Coords GetCell(System.Numerics.Vector2 position) => ground.GetCoords(camera.ScreenToWorld(position));

    private Coords GetLocalCell(PlacedMob mob) =>
        battleContext.NormalAutoPositions ? mob.Coords : mob.Coords.Transpose(battleContext.Field);

    private void ResetInfo()
    {
        _showInfoMob = null;
        _showCardInfoTimer = -1f;
        if (ScreenType.BattleCardInfo.IsOpened())
        {
            CloseInfo().Forget("#ui# Closing the card popup");
        }
    }

    private static async Task CloseInfo()
    {
        await Waits.WaitForEndOfFrame();
        ScreenType.BattleCardInfo.Close();
    }
}
