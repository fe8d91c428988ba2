using Kesh.Simulation.Numbers;

namespace Kesh.Simulation.Definitions;

/// <summary>
/// How long the animations of a card's unit last, in seconds. They decide when a unit can walk again after an attack,
/// so fights read them from a table and not from the skeletons that are drawn.
/// </summary>
public sealed class AnimationLengths(IReadOnlyDictionary<string, float> lengths, float death = 0f)
{
    public static readonly AnimationLengths None = new(new Dictionary<string, float>());

    /// <summary>Time for fading out on death, and for each fade of a teleport, in seconds.</summary>
    public float Death => death;

    /// <summary>Length of an animation in seconds; 0 if the card doesn't have it.</summary>
    public float this[string name] => lengths.GetValueOrDefault(name);

    internal void AddTo(ref StateHasher hash)
    {
        foreach (var (name, seconds) in lengths.OrderBy(static entry => entry.Key, StringComparer.Ordinal))
        {
            hash.Add(name);
            hash.Add(seconds);
        }
    }
}
