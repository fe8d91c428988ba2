using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Scene;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Engine.Scenes;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>
/// Shows the player's squad during the preparation, in co-op battles together with the partner's units. Numbers on the
/// cells show how many units strengthen them. During a fight it shows nothing, because the fight has its own views.
/// </summary>
public sealed class SquadView(
    BattleManager battleManager, SlotManager slotManager, SquadPlacementController placement, Teams teams, MobsManager mobsManager,
    Content.Storage storage, UnitViewServices services, BattleSettings settings) : IInitializable, IDisposable
{
    /// <summary>Time in which the numbers on the cells fade in or out, in seconds.</summary>
    private const float FadeSeconds = 0.25f;

    private readonly CompositeDisposable _subscriptions = [];
    private readonly List<SquadUnit> _shown = [];
    private readonly List<BuffIndicatorView> _indicators = [];
    private readonly Template _indicator =
        BuffIndicatorView.CreateTemplate(services.Battleground.Stage.Art.Find(settings.CellBuffIndicator));
    private bool _isPreparation;

    private BattlegroundView Ground => services.Battleground;

    private float SwipeDuration => storage.GameSettings.SwipeDuration;

    public void Initialize()
    {
        slotManager.Updated += OnUpdated;
        Ground.Reshaped += OnReshaped;
        placement.Bought += Appear;
        placement.Displaced += OnDisplaced;
        placement.Changed += ShowBehaviour;
        Streams.AddRange(
            _subscriptions,
            Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
            Streams.Subscribe(NetGlobalEvent.RoundPreparationFinished, HideAll),
            Streams.Subscribe(SyncEvent.BattleReset, HideAll));
    }

    public void Dispose()
    {
        slotManager.Updated -= OnUpdated;
        Ground.Reshaped -= OnReshaped;
        placement.Bought -= Appear;
        placement.Displaced -= OnDisplaced;
        placement.Changed -= ShowBehaviour;
        _subscriptions.Dispose();

        // A card may still be flying to the field. Don't show its unit when it arrives, because the field no longer
        // exists.
        _isPreparation = false;
    }

    public UnitView Show(SquadUnit unit)
    {
        var view = services.Pool.Get<UnitView>(services.Templates.Unit(unit.Card.Prefab));
        unit.View = view;
        _shown.Add(unit);
        view.Init(unit.Card);
        view.IsOpponent = false;
        view.UniqId = unit.UniqId;
        view.SetMergeLevel(0);
        view.ShowFace(UnitView.Face.Back);
        view.SetBuffCount(0);
        view.PlayDefaultIdle();
        ShowStrength(unit);
        if (unit.Coords.HasValue)
        {
            view.PutAt(GetPosition(unit.Coords));
            AddPlacementFx(unit);
        }

        return view;
    }

    public void Hide(SquadUnit unit)
    {
        if (_shown.Remove(unit))
        {
            unit.View!.Release();
            unit.View = null;
        }
    }

    /// <summary>Shows that a card has become a unit.</summary>
    public void Appear(SquadUnit unit)
    {
        // The card may arrive after the preparation has ended. By then, this view shows no units.
        if (_isPreparation)
        {
            (unit.View ?? Show(unit)).Appear(0f, settings.FxEnemyAppearNew);
            PlayLevelUps(unit);
            Streams.Raise(BattleSoundEvent.Create, unit.View!);
        }
    }

    /// <summary>Moves the unit to the centre of its cell.</summary>
    public void Settle(SquadUnit unit, bool atOnce = false)
    {
        if (unit.View is not { } view)
        {
            return;
        }

        view.IsHeld = false;
        view.SetShown(true, atOnce);
        view.SlideTo(GetPosition(unit.Coords), atOnce ? 0f : SwipeDuration);
        AddPlacementFx(unit);
    }

    /// <summary>Removes the visual effect that a special cell has added to the unit.</summary>
    public void RemovePlacementFx(SquadUnit unit) => unit.View?.RemoveFx(this);

    /// <summary>
    /// Called while the player drags a unit. If other units strengthen the same cells, the numbers there don't count
    /// the dragged unit until it is dropped.
    /// </summary>
    public void PrepareBuffAreas(SquadUnit unit) => ForBuffAreas(unit, static indicator => indicator.PrepareAnimation());

    public void FinishBuffAreas(SquadUnit unit) => ForBuffAreas(unit, static indicator => indicator.FinishPrepareAnimation());

    /// <summary>
    /// Plays an animation on all units that this unit strengthens, and on the unit itself if others strengthen it.
    /// </summary>
    public void PlayLevelUps(SquadUnit unit, bool itself = true)
    {
        if (itself && unit.BuffCount > 0)
        {
            unit.View?.PlayLevelUp();
        }

        foreach (var cell in slotManager.GetBuffAreas(unit.Card, unit.Coords))
        {
            slotManager.FindUnit(cell, except: unit)?.View?.PlayLevelUp();
        }
    }

    private System.Numerics.Vector2 GetPosition(Coords cell) => Ground.GetNormalViewPosition(cell.Row, cell.Col);

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (!teams.IsSelf(data.PlayerId))
        {
            return;
        }

        _isPreparation = true;
        foreach (var unit in battleManager.Squad)
        {
            Hide(unit);
            var view = Show(unit);
            view.SetIsMovable(!unit.IsStationary);
            view.Grow(Ground.EndLeft);
        }

        OnUpdated();
        _indicators.ForEach(indicator => indicator.Node.FadeIn(FadeSeconds, Ground.EndLeft));
        if (!storage.GameSettings.DisableTeammateField)
        {
            // Hide the numbers on cells with the partner's units. The next change of the squad shows them again.
            HideIndicators(indicator => slotManager.FindUnit(indicator.Coords) is { IsTeammateUnit: true });
        }

        ShowBehaviour();
    }

    private void OnDisplaced(SquadUnit unit)
    {
        if (!unit.IsDragging)
        {
            RemovePlacementFx(unit);
            Settle(unit);
        }
    }

    /// <summary>Moves the units when the field's shape changes. A held unit follows the pointer anyway.</summary>
    private void OnReshaped()
    {
        foreach (var unit in _shown)
        {
            if (unit is { View: { IsHeld: false } view, Coords.HasValue: true })
            {
                view.PutAt(GetPosition(unit.Coords));
            }
        }

        OnUpdated();
    }

    private void HideAll()
    {
        _isPreparation = false;
        for (var i = _shown.Count - 1; i >= 0; i--)
        {
            Hide(_shown[i]);
        }

        _indicators.ForEach(static indicator => indicator.Node.Fade(false, FadeSeconds));
        _indicators.Clear();
        Ground.ClearCellColors();
    }

    private void OnUpdated()
    {
        ClearCells();
        if (!_isPreparation)
        {
            return;
        }

        for (var row = 0; row < slotManager.Rows; row++)
        {
            for (var col = 0; col < slotManager.Cols; col++)
            {
                ShowCell(new Coords(row, col));
            }
        }

        if (placement.Held is { } held && slotManager.IsInsideSquadArea(held.Coords)
            && slotManager.FindUnit(held.Coords, except: held) == null)
        {
            Ground.HighlightCell(held.Coords, HighlightType.Hero);
        }

        foreach (var unit in _shown)
        {
            ShowStrength(unit);
        }
    }

    private void ShowCell(Coords cell)
    {
        var count = slotManager.GetBuffCount(cell);
        if (count == 0 || slotManager.IsBusyByMob(cell))
        {
            return;
        }

        var isTaken = slotManager.FindUnit(cell) != null;
        var isHeld = slotManager.IsStrengthenedByHeld(cell);
        var indicator = services.Pool.Get<BuffIndicatorView>(_indicator);
        (indicator.CellWidth, indicator.IsPlacing) = (Ground.SlotWidth / Ground.FieldScale, placement.Held != null);
        indicator.UpdateContent(count, isTaken, cell, highlight: !isTaken && !isHeld);
        indicator.Node.LocalPosition = GetPosition(cell);
        indicator.Node.LocalScale = new(Ground.FieldScale);

        // The pool may return a number that is still fading in at another cell.
        indicator.Node.Fade(true, seconds: 0f);
        _indicators.Add(indicator);
        if (isHeld)
        {
            Ground.HighlightCell(cell, isTaken ? HighlightType.Hint : HighlightType.Buff);
        }
    }

    private void ClearCells()
    {
        HideIndicators(static _ => true);
        Ground.ClearCellColors();
    }

    private void HideIndicators(Predicate<BuffIndicatorView> which)
    {
        for (var i = _indicators.Count - 1; i >= 0; i--)
        {
            if (which(_indicators[i]))
            {
                _indicators[i].Node.ActiveSelf = false;
                _indicators.RemoveAt(i);
            }
        }
    }

    private void ForBuffAreas(SquadUnit unit, Action<BuffIndicatorView> action)
    {
        foreach (var cell in slotManager.GetBuffAreas(unit.Card, unit.Coords))
        {
            if (_indicators.Find(indicator => indicator.Coords == cell) is { BuffCount: > 1 } indicator)
            {
                action(indicator);
            }
        }
    }

    private void ShowStrength(SquadUnit unit)
    {
        unit.View!.SetBuffFactor(unit.BuffFactor);
        unit.View.SetMaxHp((int)(unit.BuffFactor * (unit.Card.Rarity?.GetCurrentHp(unit.Card, unit.LevelIndex) ?? unit.Card.Hp)));
    }

    private void AddPlacementFx(SquadUnit unit)
    {
        foreach (var mob in mobsManager.Mobs)
        {
            if (slotManager.GetCell(mob) == unit.Coords)
            {
                unit.View!.AddFx(services.Templates.Fx(storage.SpecialCells[mob.SpecialCellId].PlacementFx), this, float.NaN);
            }
        }
    }

    /// <summary>
    /// Changes the animation of units that behave differently if there are others in their column. As in the fight,
    /// only cards of the type <see cref="CardType.Unit"/> count.
    /// </summary>
    private void ShowBehaviour()
    {
        foreach (var unit in battleManager.Squad)
        {
            if (unit is { View: { } view, Card.PlacementBehaviour: Cards.BehaviourReactColumnUnitsInfo behaviour })
            {
                var hasCompany = battleManager.Squad.Exists(
                    other => other != unit && other.Card.CardType == CardType.Unit && other.Coords.Col == unit.Coords.Col);
                view.ApplyAnimSequence(hasCompany ? behaviour.AccompaniedSequence : behaviour.AloneSequence);
            }
        }
    }
}
