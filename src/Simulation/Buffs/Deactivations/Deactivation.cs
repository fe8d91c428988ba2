using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs.Deactivations;

/// <summary>
/// A rule that ends a buff. It starts when the buff is activated, so earlier events don't count. It is checked whenever
/// the buff ticks and still has an active effect.
/// </summary>
internal abstract class Deactivation
{
    public abstract bool Check(int frame);

    /// <summary>Adds values that the rule keeps between frames to the hash.</summary>
    public virtual void AddTo(ref StateHasher hash)
    {
    }

    /// <summary>Removes the rule's event handlers, if it has any.</summary>
    public virtual void Dispose()
    {
    }
}
