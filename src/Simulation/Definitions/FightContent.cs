namespace Kesh.Simulation.Definitions;

/// <summary>
/// The content of fights, frozen: later changes of the store don't reach it, and any number of fights may share it, on
/// several threads too. Made by <see cref="FightContentReader"/>.
/// </summary>
public sealed class FightContent
{
    public required IReadOnlyDictionary<int, CardDef> Cards { get; init; }

    public IReadOnlyDictionary<int, TalentDef> Talents { get; init; } = new Dictionary<int, TalentDef>();

    public IReadOnlyDictionary<int, BuffDef> Buffs { get; init; } = new Dictionary<int, BuffDef>();

    public IReadOnlyDictionary<int, BulletDef> Bullets { get; init; } = new Dictionary<int, BulletDef>();

    /// <summary>The card that stands on a special cell.</summary>
    public IReadOnlyDictionary<int, CardDef> MobCards { get; init; } = new Dictionary<int, CardDef>();

    /// <summary>In the order of the file.</summary>
    public IReadOnlyList<LeagueCards> Leagues { get; init; } = [];

    /// <summary>Field units between units that queue on the same attack point.</summary>
    public float UnitsVerticalOffset { get; init; }
}

/// <summary>The cards that a league unlocks, and the highest rating that still belongs to it.</summary>
public sealed record LeagueCards(int Rating, int[] Cards);
