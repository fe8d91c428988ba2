namespace Kesh.Simulation.Buffs;

/// <summary>
/// A chain of buffs. Each buff after the first was applied by the effects of an earlier one, or by a talent that
/// reacted to an earlier one at once. Chains are limited, because otherwise talents could trigger each other without
/// end.
/// </summary>
/// <remarks>
/// The limits apply to each chain separately. A buff that doesn't follow from another starts a chain of its own, so any
/// number of casters can give buffs to a unit. The buffs of a talent that takes effect after a delay start new chains,
/// too.
/// </remarks>
internal sealed class BuffChain
{
    /// <summary>
    /// Maximum number of buffs that can follow from each other if none of them lasts longer than a frame.
    /// </summary>
    public const int MaxDepth = 16;

    public const int MaxLiving = 128;

    /// <summary>
    /// If a buff has lasted for more than this number of frames, the length of its chain is counted from 0 again.
    /// </summary>
    public const int ShortestLife = 1;

    public int Living { get; set; }
}
