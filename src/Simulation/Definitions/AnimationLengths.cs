namespace Kesh.Simulation.Definitions;

/// <summary>
/// How long the animations of a card last, in seconds. They decide when a unit may walk again after a blow, so they
/// are data of the fight and not asked of a skeleton.
/// </summary>
public sealed class AnimationLengths(IReadOnlyDictionary<string, float> lengths, float death = 0f)
{
    public static readonly AnimationLengths None = new(new Dictionary<string, float>());

    /// <summary>Fading out on death, and fading out or in for a teleport.</summary>
    public float Death => death;

    /// <summary>0 for an animation that the card lacks.</summary>
    public float this[string name] => lengths.GetValueOrDefault(name);
}
