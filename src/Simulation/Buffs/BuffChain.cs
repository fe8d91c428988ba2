namespace Kesh.Simulation.Buffs;

/// <summary>
/// All buffs that one buff led to, through its effects and the talents that answered to them. Talents that set each other
/// off would go on without end, so a chain has a length, and a number of buffs that it may hold at once. What nobody's
/// buff caused begins a chain of its own: any number of casters may bless one unit.
/// </summary>
internal sealed class BuffChain
{
    /// <summary>Buffs that follow from each other without any time between them.</summary>
    public const int MaxDepth = 16;

    public const int MaxLiving = 128;

    /// <summary>In frames. One that is gone so soon has done all its work when it came.</summary>
    public const int ShortestLife = 1;

    public int Living { get; set; }
}
