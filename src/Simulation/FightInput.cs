using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Units;

namespace Kesh.Simulation;

/// <summary>
/// All that a round's fight depends on. It holds nothing of whoever looks at it: every machine of a battle builds the
/// same one, whichever side its player is on, and so comes to the same end. A fight changes nothing in it.
/// </summary>
public sealed record FightInput
{
    public required FightContent Content { get; init; }

    public required FieldGeometry Field { get; init; }

    /// <summary>The room's seed. Each round draws numbers of its own from it.</summary>
    public int Seed { get; init; }

    public int RoundIndex { get; init; }

    /// <summary>The squads of each side's players, by their order in the room, each in the order of its records.</summary>
    public IReadOnlyList<PlacedUnit> Blue { get; init; } = [];

    public IReadOnlyList<PlacedUnit> Red { get; init; } = [];

    public IReadOnlyList<PlacedMob> Mobs { get; init; } = [];

    /// <summary>The last id given to a mob or to a unit made in a fight; ids run on through the whole battle.</summary>
    public int LastSpawnedUnitId { get; init; }

    public int BlueCastleHp { get; init; } = 1;

    public int RedCastleHp { get; init; } = 1;

    public FightSpeed Speed { get; init; } = new();

    /// <summary>None: nobody gives a fight up.</summary>
    public AbortRules? Abort { get; init; }

    /// <summary>Talents of the run's modifiers, cast when the fight starts.</summary>
    public IReadOnlyList<TalentDef> ModifierTalents { get; init; } = [];

    /// <summary>Needed where a talent asks what a player has unlocked.</summary>
    public IReadOnlyList<FightPlayer> Players { get; init; } = [];

    /// <summary>
    /// With the squads of all players, in whatever order a machine came to know them: their seats put them in order.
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
