using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A placed unit of the local side, between the fights.</summary>
/// <param name="card">The card of the hand that it came from.</param>
/// <param name="ownerId">Whose it is.</param>
/// <param name="summonRoundIndex">The round in which it was placed.</param>
public sealed class SquadUnit(ScreenCardInfo card, int ownerId, int summonRoundIndex)
{
    public ScreenCardInfo ScreenCardInfo => card;

    public Cards Card => card.Card;

    /// <summary>That of its shop card.</summary>
    public int UniqId => card.ShopCard.UniqId;

    public int LevelIndex => card.ShopCard.LevelIndex;

    public int OwnerId => ownerId;

    public int SummonRoundIndex => summonRoundIndex;

    /// <summary>In the local player's orientation.</summary>
    public Coords Coords { get; set; }

    /// <summary>Where the present drag began.</summary>
    public Coords DraggingStartCoords { get; private set; }

    /// <summary>Placed in an earlier round: it can't be moved.</summary>
    public bool IsStationary { get; set; }

    public bool IsTeammateUnit { get; init; }

    /// <summary>Only shows where a card of the hand would go.</summary>
    public bool IsPreview { get; set; }

    public bool IsDragging { get; private set; }

    /// <summary>It follows the finger: as a preview, or from its cell to another.</summary>
    public bool IsHeld => IsPreview || IsDragging;

    /// <summary>Neighbours that strengthen it.</summary>
    public int BuffCount { get; set; }

    /// <summary>What its hit points and its damage are multiplied with.</summary>
    public float BuffFactor { get; set; } = 1f;

    /// <summary>None while a fight runs, and without a display.</summary>
    public UnitView? View { get; set; }

    /// <summary>As others know it: until it is dropped it stands where it was.</summary>
    public SquadUnitInfo Info => new()
    {
        UniqId = UniqId, CardUnitId = Card.Id, LevelIndex = LevelIndex, OwnerId = ownerId, IsStationary = IsStationary,
        Coords = IsDragging ? DraggingStartCoords : Coords,
    };

    public void OnDragStart() => (IsDragging, DraggingStartCoords) = (true, Coords);

    public void OnStopDrag() => IsDragging = false;
}
