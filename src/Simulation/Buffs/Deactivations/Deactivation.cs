using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Buffs.Deactivations;

/// <summary>
/// Says when a buff is over. Made when the buff is activated, so that nothing before counts; asked once a frame while an
/// effect of the buff is active.
/// </summary>
internal abstract class Deactivation
{
    public abstract bool Check(int frame);

    /// <summary>Adds what it remembers from frame to frame.</summary>
    public virtual void AddTo(ref StateHasher hash)
    {
    }

    /// <summary>Stops listening.</summary>
    public virtual void Dispose()
    {
    }
}
