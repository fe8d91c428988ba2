namespace Kesh.Simulation.Definitions;

/// <summary>
/// The content that fights need. It stays the same when the game loads new content, and any number of fights on any
/// threads can share it. <see cref="FightContentReader"/> creates it.
/// </summary>
public sealed class FightContent
{
    public required IReadOnlyDictionary<int, CardDef> Cards { get; init; }

    public IReadOnlyDictionary<int, TalentDef> Talents { get; init; } = new Dictionary<int, TalentDef>();

    public IReadOnlyDictionary<int, BuffDef> Buffs { get; init; } = new Dictionary<int, BuffDef>();

    public IReadOnlyDictionary<int, BulletDef> Bullets { get; init; } = new Dictionary<int, BulletDef>();

    /// <summary>The cards of the mobs, by the id of the special cell that defines the mob.</summary>
    public IReadOnlyDictionary<int, CardDef> MobCards { get; init; } = new Dictionary<int, CardDef>();

    /// <summary>All leagues, in the order of the content.</summary>
    public IReadOnlyList<LeagueCards> Leagues { get; init; } = [];

    /// <summary>Distance between units that queue for the same attack point, in field units.</summary>
    public float UnitsVerticalOffset { get; init; }
}

/// <summary>The cards that a league unlocks, and the highest rating that belongs to it.</summary>
public sealed record LeagueCards(int Rating, int[] Cards);
