using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.View;
using Kesh.Content.Battle;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Squads;

/// <summary>A placed unit of the local side, between the fights.</summary>
public sealed class SquadUnit(Cards card, int uniqId, int levelIndex, int ownerId, int summonRoundIndex)
{
    public Cards Card => card;

    /// <summary>That of its shop card.</summary>
    public int UniqId => uniqId;

    public int LevelIndex => levelIndex;

    public int OwnerId => ownerId;

    /// <summary>The round in which it was placed.</summary>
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

    /// <summary>None while a fight runs, and without a display.</summary>
    public UnitView? View { get; set; }

    public SquadUnitInfo Info => new()
    {
        UniqId = uniqId, CardUnitId = card.Id, LevelIndex = levelIndex, OwnerId = ownerId, IsStationary = IsStationary,
        Coords = Coords,
    };

    public void OnDragStart() => (IsDragging, DraggingStartCoords) = (true, Coords);

    public void OnStopDrag() => IsDragging = false;
}
