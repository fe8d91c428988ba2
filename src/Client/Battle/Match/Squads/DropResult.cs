namespace Kesh.Client.Battle.Match.Squads;

/// <summary>What became of a unit or a card that the player let go.</summary>
public enum DropResult
{
    /// <summary>It is where it was: on its cell or in the hand.</summary>
    Returned,

    /// <summary>It stands on the cell; who stood there stands where it came from.</summary>
    Placed,

    /// <summary>It went back to the hand as a card.</summary>
    Sold,
}
