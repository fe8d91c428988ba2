using Kesh.Content.Economy;

namespace Kesh.Server.Quests;

/// <summary>Something that a player has done, and that quests may count.</summary>
internal interface IDeed
{
    /// <summary>
    /// Returns a quest's new value after the deed. It stays the same if the deed doesn't count. It can also fall, for
    /// example when a series ends or the player drops to a lower league.
    /// </summary>
    int Advance(TargetQuests target, int value);
}
