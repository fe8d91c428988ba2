using System.Numerics;
using Autofac.Features.AttributeFilters;
using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Input;

/// <summary>
/// Handles the player's touches of their squad: it drags cards and units, and shows a unit's details after a long
/// press. <see cref="SquadPlacementController"/> decides what is allowed.
/// </summary>
public sealed class SquadGestures(
    Stage stage, Camera camera, BattlegroundView ground, BattleContext battleContext, BattleManager battleManager, SlotManager slotManager,
    SquadPlacementController placement, SquadView squadView, FigureFinder figures, [KeyFilter(IDeckWidget.PlayerDeck)] IDeckWidget hand,
    Storage storage, BattleSettings settings) : IInitializable, ITickable, IDisposable
{
    private const float LiftSeconds = 0.15f;

    /// <summary>
    /// Number of steps in which the search for the edge of the player's half halves the distance. The result is exact
    /// to less than a pixel.
    /// </summary>
    private const int EdgeSteps = 10;

    /// <summary>
    /// Distance from the middle of the back row to the lowest point that is certainly on its cells, in cells. They end
    /// at 0.5.
    /// </summary>
    private const float LowestPoint = 0.499f;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly CardInfoPress _press = new(storage);
    private SquadUnit? _touched;

    /// <summary>Unit whose details the current press shows. It can be in front of the touched unit.</summary>
    private SquadUnit? _pressed;

    /// <summary>Stationary unit for which a hint opens if the player tries to drag it; null if there is none.</summary>
    private SquadUnit? _fixed;
    private Vector2 _startTouch;
    private Vector2 _touch;

    /// <summary>
    /// Way from the pointer to the feet of the touched unit. It isn't 0 if the player touched the unit in front of
    /// another cell, for example at its head or while it slides. Otherwise, the unit would jump to that cell.
    /// </summary>
    private Vector2 _grip;
    private float _lift;
    private int _startBuffCount;
    private bool _showsUnit;

    private bool IsDraggingUnit => placement.Held is { IsDragging: true };

    public void Initialize()
    {
        placement.Cancelled += OnCancelled;
        stage.Pointers.Interrupted += placement.Cancel;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<ScreenCardInfo>(UiEvent.CardDragBegin, OnCardDragBegin),
            Streams.Subscribe<CardDragInfo>(UiEvent.CardDrag, info => OnCardDrag(info.Position)),
            Streams.Subscribe<ScreenCardInfo>(UiEvent.CardDragEnd, _ => OnCardDragEnd()),
            Streams.Subscribe(UiEvent.SquadManagementDisable, EndPress),
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, EndPress),
            Streams.Subscribe<PlayerBattleFinishData>(NetPlayerEvent.BattleFinish, _ => EndPress()));
    }

    public void Dispose()
    {
        placement.Cancelled -= OnCancelled;
        stage.Pointers.Interrupted -= placement.Cancel;
        _subscriptions.Dispose();
    }

    public void Tick()
    {
        if (battleContext.WaitingForMaster.Value)
        {
            // Ignore touches, but end a press when the player lets go.
            if (stage.GetFieldTouch() is { Phase: TouchPhase.Ended })
            {
                EndPress();
            }

            return;
        }

        switch (stage.GetFieldTouch())
        {
            case { Phase: TouchPhase.Began, Position: var position }:
                Streams.Raise(UiEvent.BattleScreenTouch);
                OnTouchBegan(camera.ScreenToWorld(position));
                break;
            case { Phase: TouchPhase.Moved, Position: var position }:
                OnTouchMoved(position);
                break;
            case { Phase: TouchPhase.Ended, Position: var position }:
                // The whole way can fall into this frame if the player is quick or the game stood still.
                OnTouchMoved(position);
                OnTouchEnded(position);
                break;
            case null when IsDraggingUnit:
                // The player let go while touches were ignored.
                placement.Cancel();
                break;
        }

        if (_press.Tick())
        {
            hand.ResetMovableRect();
        }
    }

    /// <summary>
    /// Returns the cell at a position in the world. The result has no value outside the field and where a mob blocks
    /// the cell.
    /// </summary>
    private Coords GetCoords(Vector2 world) => ground.GetCoords(world) is { HasValue: true } cell && !slotManager.IsBusyByMob(cell) ? cell : default;

    /// <summary>
    /// Returns the point in the world to which the player drags something. The tiles of the back row are drawn a little
    /// lower than their cells reach, so points on this lowest edge are moved up to the cells.
    /// </summary>
    private Vector2 GetTouchedPoint(Vector2 position)
    {
        var world = camera.ScreenToWorld(position);
        var row = ground.SlotPositions[0, 0].Y;
        var end = row - (ground.SlotHeight * LowestPoint);
        return world.Y < end && world.Y >= row + ground.Slots[0, 0].Corners.LeftBottom.Y ? world with { Y = end } : world;
    }

    private void OnTouchBegan(Vector2 world)
    {
        _touched = _fixed = _pressed = null;
        if (battleContext.BattlePhase.Value != BattlePhase.RoundPreparation)
        {
            return;
        }

        _startTouch = world;
        _touched = figures.FindMovable(world, placement.CanMove);
        _grip = _touched is { View: { } view, Coords: var own } && ground.GetCoords(world) != own
            ? view.Node.LocalPosition - world
            : Vector2.Zero;
        if (figures.Find(world)?.Own is not { } unit)
        {
            return;
        }

        if (!battleManager.IsBattleUnitInfoDisabled.Value)
        {
            _pressed = unit;
            _press.Begin(new BattleCardInfoContext(unit.Card)
            {
                LevelIndex = unit.LevelIndex, BuffCount = unit.BuffCount, BuffFactor = unit.BuffFactor,
            });
        }

        if (_touched == null && placement.IsEnabled && unit.IsStationary)
        {
            _fixed = unit;
        }
    }

    private void OnTouchMoved(Vector2 position)
    {
        _touch = GetTouchedPoint(position);
        if (_touched is { } unit && Vector2.Distance(_touch, _startTouch) >= settings.StartTouchDistance)
        {
            _touched = null;
            if (placement.CanMove(unit))
            {
                BeginDrag(unit);
            }
        }

        if (_fixed is { IsTeammateUnit: var isPartners } && Vector2.Distance(_touch, _startTouch) >= settings.StartTouchDistance)
        {
            _fixed = null;
            _press.Forget();
            Explain(isPartners ? "Squad_partners" : "Squad_fixed");
        }

        if (IsDraggingUnit)
        {
            DragUnit(position);
        }
    }

    private void BeginDrag(SquadUnit unit)
    {
        if (unit != _pressed)
        {
            _press.End();
        }

        _startBuffCount = unit.BuffCount;
        (_lift, _showsUnit) = (0f, true);
        placement.Take(unit);
        unit.View!.IsHeld = true;
        hand.InitMovableForCard(unit.ScreenCardInfo.CardView, unit.Card);
        hand.SetMovableScale(0f);
        squadView.RemovePlacementFx(unit);
        squadView.PrepareBuffAreas(unit);
    }

    private void DragUnit(Vector2 position)
    {
        var unit = placement.Held!;
        _lift = MathF.Min(1f, _lift + (stage.Loop.Clock.Delta / LiftSeconds));
        var feet = GetFeet(_touch, _lift);
        unit.View!.PutAt(feet);
        var cell = placement.ChooseCell(GetCoords(feet), GetCoords(_touch));
        if (!placement.IsSellingDisabled)
        {
            ShowAsUnit(unit, slotManager.IsInsideSquadArea(cell));
            hand.SetMovablePosition(position);
        }

        HoldOver(unit, cell);
    }

    /// <summary>
    /// Returns where the dragged unit's feet are. They stay on the player's half while the pointer is there. Otherwise,
    /// a unit that is held by its head couldn't be put into the back row.
    /// </summary>
    /// <param name="lift">How far the unit has been lifted above the pointer, from 0 to 1.</param>
    private Vector2 GetFeet(Vector2 pointer, float lift)
    {
        var feet = pointer + _grip + new Vector2(0f, storage.GameSettings.DragOffset * lift);
        if (IsOnOwnHalf(feet) || !IsOnOwnHalf(pointer))
        {
            return feet;
        }

        // Find the edge of the half between the pointer and the feet.
        var inside = pointer;
        for (var step = 0; step < EdgeSteps; step++)
        {
            var middle = (inside + feet) / 2f;
            (inside, feet) = IsOnOwnHalf(middle) ? (middle, feet) : (inside, middle);
        }

        return inside;
    }

    private bool IsOnOwnHalf(Vector2 world) => slotManager.IsInsideSquadArea(ground.GetCoords(world));

    private void OnTouchEnded(Vector2 position)
    {
        EndPress();
        if (!IsDraggingUnit)
        {
            return;
        }

        var unit = placement.Held!;
        var touch = GetTouchedPoint(position);
        placement.HoldOver(placement.ChooseCell(GetCoords(GetFeet(touch, lift: 1f)), GetCoords(touch)));
        var start = unit.DraggingStartCoords;
        switch (placement.Drop())
        {
            case DropResult.Sold:
                squadView.Hide(unit);
                hand.ReturnCard(unit.ScreenCardInfo.CardView).Forget("#ui# Returning a card");
                return;
            case DropResult.Placed:
                ScreenType.Hint.Close();
                SettleOther(unit, start);
                if (unit.BuffCount > _startBuffCount)
                {
                    unit.View!.PlayLevelUp();
                }

                if (unit.Coords != start)
                {
                    squadView.PlayLevelUps(unit, itself: false);
                }

                break;
        }

        hand.ResetMovableRect();
        squadView.Settle(unit);
        squadView.FinishBuffAreas(unit);
    }

    /// <summary>
    /// If the dragged unit has changed places with another unit, moves the other unit to its new cell.
    /// </summary>
    private void SettleOther(SquadUnit unit, Coords start)
    {
        if (slotManager.FindUnit(start, except: unit) is { } other)
        {
            squadView.RemovePlacementFx(other);
            squadView.Settle(other);
        }
    }

    private void OnCardDragBegin(ScreenCardInfo card)
    {
        _touched = _fixed = null;
        _press.Forget();
        _showsUnit = false;
        var view = squadView.Show(placement.Take(card));
        view.IsHeld = true;
        view.SetShown(false, atOnce: true);
    }

    private void OnCardDrag(Vector2 position)
    {
        if (placement.Held is not { IsPreview: true } unit)
        {
            return;
        }

        _press.End();
        var world = _touch = GetTouchedPoint(position);
        var cell = GetCoords(world);
        cell = slotManager.FindUnit(cell, except: unit) == null ? cell : default;
        ShowAsUnit(unit, slotManager.IsInsideSquadArea(cell));
        unit.View!.PutAt(world);
        HoldOver(unit, cell);
    }

    private void OnCardDragEnd()
    {
        if (placement.Held is not { IsPreview: true } unit)
        {
            return;
        }

        if (placement.Drop() == DropResult.Placed)
        {
            // The hint explained why an earlier card or unit couldn't be placed.
            ScreenType.Hint.Close();
            squadView.Settle(unit);
            squadView.FinishBuffAreas(unit);
            hand.HideCardAndEmitNext(unit.ScreenCardInfo.CardView);
        }
        else
        {
            ReturnCard(unit);
            ExplainReturn(ground.GetCoords(_touch));
        }
    }

    /// <summary>Tells the player why a card can't be placed on a cell.</summary>
    private void ExplainReturn(Coords cell)
    {
        if (cell.HasValue && !slotManager.IsInsideSquadArea(cell))
        {
            Explain("Squad_opponents");
        }
        else if (cell.HasValue && (slotManager.IsBusyByMob(cell) || slotManager.FindUnit(cell) != null))
        {
            Explain("Squad_taken");
        }
    }

    private void Explain(string phrase) => ScreenType.Hint.Open(storage.GetPhrase(phrase), unique: true);

    private void HoldOver(SquadUnit unit, Coords cell)
    {
        if (unit.Coords != cell)
        {
            placement.HoldOver(cell);
            squadView.PrepareBuffAreas(unit);
            _press.End();
        }
    }

    /// <summary>
    /// Shows what is being dragged as a unit if <paramref name="isUnit"/> is true, otherwise as a card.
    /// </summary>
    private void ShowAsUnit(SquadUnit unit, bool isUnit)
    {
        if (isUnit != _showsUnit)
        {
            _showsUnit = isUnit;
            hand.FadeMovable(!isUnit);
            unit.View!.SetShown(isUnit);
        }
    }

    /// <summary>Called when a drag was cancelled, for example because the fight begins.</summary>
    private void OnCancelled(SquadUnit unit)
    {
        if (unit.IsPreview)
        {
            ReturnCard(unit);
        }
        else
        {
            squadView.Settle(unit, atOnce: true);
            hand.ResetMovableRect();
        }
    }

    private void ReturnCard(SquadUnit unit)
    {
        squadView.Hide(unit);
        hand.TweenMovableToCardView(unit.ScreenCardInfo.CardView).Forget("#ui# Returning a card");
    }

    private void EndPress()
    {
        _touched = _fixed = null;
        _press.End();
    }
}
