using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// Everything that one round's fight depends on. It contains nothing about the viewer, so every machine in a battle
/// builds the same input and gets the same result. A fight never changes its input.
/// </summary>
public sealed record FightInput
{
    public required FightContent Content { get; init; }

    public required FieldGeometry Field { get; init; }

    /// <summary>
    /// Seed of the battle, which is the same on all machines. Each round derives its own random numbers from it.
    /// </summary>
    public int Seed { get; init; }

    public int RoundIndex { get; init; }

    /// <summary>
    /// Units of Blue's players, ordered by the players' seats. The units of one player keep their order.
    /// </summary>
    public IReadOnlyList<PlacedUnit> Blue { get; init; } = [];

    public IReadOnlyList<PlacedUnit> Red { get; init; } = [];

    public IReadOnlyList<PlacedMob> Mobs { get; init; } = [];

    /// <summary>
    /// Last id given to a mob or spawned unit in the battle. The numbering continues from round to round.
    /// </summary>
    public int LastSpawnedUnitId { get; init; }

    public int BlueCastleHp { get; init; } = 1;

    public int RedCastleHp { get; init; } = 1;

    public FightSpeed Speed { get; init; } = new();

    /// <summary>When to abort a fight that makes no progress; null if fights are never aborted.</summary>
    public AbortRules? Abort { get; init; }

    /// <summary>Talents of the adventure run's modifiers. They are cast when the fight starts.</summary>
    public IReadOnlyList<TalentDef> ModifierTalents { get; init; } = [];

    /// <summary>
    /// Players of the battle. Needed only for effects that spawn a random card from those that a player has unlocked.
    /// </summary>
    public IReadOnlyList<FightPlayer> Players { get; init; } = [];

    /// <summary>
    /// Returns a copy with the squads of all players. The squads may come in any order, because they are sorted by
    /// seat.
    /// </summary>
    public FightInput With(IEnumerable<PlayerSquad> squads)
    {
        var bySeat = squads.OrderBy(squad => squad.Order).ToList();
        return this with { Blue = Join(Team.Blue), Red = Join(Team.Red) };

        PlacedUnit[] Join(Team team) =>
        [
            .. from squad in bySeat
               where squad.Team == team
               from unit in squad.Units
               select unit with { IsTeammateUnit = squad.Order != 0 },
        ];
    }
}
