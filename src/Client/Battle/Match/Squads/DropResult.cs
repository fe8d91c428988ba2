namespace Kesh.Client.Battle.Match.Squads;

/// <summary>What happened to a unit or a card that the player has dropped.</summary>
public enum DropResult
{
    /// <summary>It returned to its cell or to the hand.</summary>
    Returned,

    /// <summary>It was placed on the cell. A unit that was there before has taken its previous cell.</summary>
    Placed,

    /// <summary>It returned to the hand as a card.</summary>
    Sold,
}
