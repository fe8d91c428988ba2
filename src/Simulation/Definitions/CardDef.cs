using Kesh.Simulation.Field;
using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Definitions;

/// <summary>What a fight needs to know about a card, with all references resolved. It never changes.</summary>
public sealed class CardDef
{
    public required int Id { get; init; }

    /// <summary>The card's record. It is used to show the fight, not to calculate it.</summary>
    public required Cards Record { get; init; }

    public string Title { get; init; } = "";

    public string TechnicalName { get; init; } = "";

    public CardType Type { get; init; } = CardType.Unit;

    public AttackKind Attack { get; init; }

    /// <summary>Speed in field units per second.</summary>
    public float Speed { get; init; }

    /// <summary>Time from the start of an attack until it hits or fires bullets, in seconds.</summary>
    public float AttackDelay { get; init; }

    /// <summary>Time from one attack to the next, in seconds.</summary>
    public float AttackCooldown { get; init; }

    /// <summary>Reach of the attack, in rows.</summary>
    public float AttackDistance { get; init; }

    /// <summary>
    /// Number of columns that the attack covers. It should be odd, because the unit's own column is in the middle.
    /// </summary>
    public int AttackLines { get; init; }

    /// <summary>Offsets of the places where bullets start, in cells. Successive bullets use them in turn.</summary>
    public AttackOffset[] AttackOffsets { get; init; } = [];

    public int SubunitsNumber { get; init; } = 1;

    /// <summary>Bonus that the card gives to the cells around it; 0.2 means 20 % more hit points and damage.</summary>
    public float BuffFactor { get; init; }

    /// <summary>The cells that get the bonus, as offsets from the card's own cell.</summary>
    public Coords[] BuffCells { get; init; } = [];

    /// <summary>Preferred rows, the best first; 1 is the front row.</summary>
    public int[] Lines { get; init; } = [];

    /// <summary>Hit points by level index. Levels beyond the table have the last value.</summary>
    public required int[] HpByLevel { get; init; }

    public required int[] DamageByLevel { get; init; }

    public int[] MechanicGroups { get; init; } = [];

    public int RarityId { get; init; }

    public AnimationLengths Animations { get; init; } = AnimationLengths.None;

    public BulletDef? Bullet { get; internal set; }

    public TalentDef[] Talents { get; internal set; } = [];

    public BuffDef[] StartBuffs { get; internal set; } = [];

    /// <summary>Number of columns that the attack reaches on each side.</summary>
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

/// <summary>
/// Offset of the place where a bullet starts, in cells. <c>Own</c> is for Blue's units, <c>Opponent</c> for all others.
/// </summary>
public readonly record struct AttackOffset(LogicPoint Own, LogicPoint Opponent);
