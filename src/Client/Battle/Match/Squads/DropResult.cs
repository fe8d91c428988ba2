namespace Kesh.Client.Battle.Match.Squads;

/// <summary>What happened to a unit or a card that the player has dropped.</summary>
public enum DropResult
{
    /// <summary>The unit returned to its cell, or the card to the hand.</summary>
    Returned,

    /// <summary>
    /// The unit or card was placed on the cell. A unit changes places with a unit that is already there, but a card is
    /// only placed on a free cell.
    /// </summary>
    Placed,

    /// <summary>The unit was taken off the field and is a card in the hand again.</summary>
    Sold,
}
