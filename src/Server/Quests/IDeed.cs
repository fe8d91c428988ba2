using Kesh.Content.Economy;

namespace Kesh.Server.Quests;

/// <summary>Something that a player has done, and that quests may count.</summary>
internal interface IDeed
{
    /// <summary>
    /// Returns a quest's new value after the deed. It stays the same if the deed doesn't count, and falls if the deed
    /// ends a series.
    /// </summary>
    int Advance(TargetQuests target, int value);
}
