using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs of a card, with every reference resolved. Never changes.</summary>
public sealed class CardDef
{
    public required int Id { get; init; }

    /// <summary>The record it was made from, for whoever shows it.</summary>
    public required Cards Record { get; init; }

    public string Title { get; init; } = "";

    public string TechnicalName { get; init; } = "";

    public CardType Type { get; init; } = CardType.Unit;

    public AttackKind Attack { get; init; }

    /// <summary>Field units a second.</summary>
    public float Speed { get; init; }

    /// <summary>Seconds from the start of an attack to its hit.</summary>
    public float AttackDelay { get; init; }

    /// <summary>Seconds from attack to attack.</summary>
    public float AttackCooldown { get; init; }

    /// <summary>Reach in rows.</summary>
    public float AttackDistance { get; init; }

    /// <summary>Width of the attack in columns, centred on the unit's own.</summary>
    public int AttackLines { get; init; }

    /// <summary>Where successive bullets start, in rows from the unit; taken in turn.</summary>
    public AttackOffset[] AttackOffsets { get; init; } = [];

    public int SubunitsNumber { get; init; } = 1;

    /// <summary>Strength given to the cells around.</summary>
    public float BuffFactor { get; init; }

    /// <summary>The strengthened cells, as offsets from the card's own.</summary>
    public Coords[] BuffCells { get; init; } = [];

    /// <summary>Rows in which it likes to stand, the best first; 1 is the front row.</summary>
    public int[] Lines { get; init; } = [];

    /// <summary>Hit points by level index; levels beyond the table add nothing.</summary>
    public required int[] HpByLevel { get; init; }

    public required int[] DamageByLevel { get; init; }

    public int[] MechanicGroups { get; init; } = [];

    public int RarityId { get; init; }

    public AnimationLengths Animations { get; init; } = AnimationLengths.None;

    public BulletDef? Bullet { get; internal set; }

    public TalentDef[] Talents { get; internal set; } = [];

    public BuffDef[] StartBuffs { get; internal set; } = [];

    /// <summary>The attack reaches this many columns to each side.</summary>
    internal int ColumnReach => AttackLines >> 1;

    public int HpAt(int levelIndex) => AtLevel(HpByLevel, levelIndex);

    public int DamageAt(int levelIndex) => AtLevel(DamageByLevel, levelIndex);

    private static int AtLevel(int[] values, int levelIndex) =>
        values.Length == 0 ? 0 : values[int.Clamp(levelIndex, 0, values.Length - 1)];
}

public enum AttackKind
{
    None,
    Melee,
    Bullet,
}

/// <summary>A bullet's start for a unit of Blue, and for one of the other side.</summary>
public readonly record struct AttackOffset(LogicPoint Own, LogicPoint Opponent);
