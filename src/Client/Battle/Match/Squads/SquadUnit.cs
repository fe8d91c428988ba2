using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A unit of the local player or their partner, as it is between the fights.</summary>
/// <param name="card">Card from the hand that became this unit.</param>
/// <param name="summonRoundIndex">Round in which the unit was placed.</param>
public sealed class SquadUnit(ScreenCardInfo card, int ownerId, int summonRoundIndex)
{
    public ScreenCardInfo ScreenCardInfo => card;

    public Cards Card => card.Card;

    /// <summary>Same as the <see cref="ShopCard.UniqId"/> of its card.</summary>
    public int UniqId => card.ShopCard.UniqId;

    public int LevelIndex => card.ShopCard.LevelIndex;

    public int OwnerId => ownerId;

    public int SummonRoundIndex => summonRoundIndex;

    /// <summary>Cell as the local player sees it.</summary>
    public Coords Coords { get; set; }

    /// <summary>Cell where the current drag started.</summary>
    public Coords DraggingStartCoords { get; private set; }

    /// <summary>Whether the unit can't be moved. This is usually the case after its first round.</summary>
    public bool IsStationary { get; set; }

    public bool IsTeammateUnit { get; init; }

    /// <summary>Whether the unit only shows where a card from the hand would be placed.</summary>
    public bool IsPreview { get; set; }

    public bool IsDragging { get; private set; }

    /// <summary>Whether the player is dragging the unit, either as a preview or to another cell.</summary>
    public bool IsHeld => IsPreview || IsDragging;

    /// <summary>Number of other units that strengthen the unit.</summary>
    public int BuffCount { get; set; }

    /// <summary>Factor for the unit's hit points and damage.</summary>
    public float BuffFactor { get; set; } = 1f;

    /// <summary>View that shows the unit during the preparation; null if there is none.</summary>
    public UnitView? View { get; set; }

    /// <summary>The unit as other clients know it. While it is being dragged, it stays on its previous cell.</summary>
    public SquadUnitInfo Info => new()
    {
        UniqId = UniqId, CardUnitId = Card.Id, LevelIndex = LevelIndex, OwnerId = ownerId, IsStationary = IsStationary,
        Coords = IsDragging ? DraggingStartCoords : Coords,
    };

    public void OnDragStart() => (IsDragging, DraggingStartCoords) = (true, Coords);

    public void OnStopDrag() => IsDragging = false;

    /// <summary>
    /// Gives the unit another cell. If the player is dragging it, it will return there when the drag is cancelled.
    /// </summary>
    public void Displace(Coords cell) => (Coords, DraggingStartCoords) = IsDragging ? (Coords, cell) : (cell, DraggingStartCoords);
}
