using Kesh.Content.Economy;

namespace Kesh.Server.Quests;

/// <summary>Something that a player did and quests may count.</summary>
internal interface IDeed
{
    /// <summary>
    /// What a quest stands at afterwards: more than before, the same where the deed is none of its business, or 0 when
    /// a row is broken.
    /// </summary>
    int Advance(TargetQuests target, int value);
}
