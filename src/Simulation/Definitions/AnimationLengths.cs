namespace Kesh.Simulation.Definitions;

/// <summary>
/// How long the animations of a card last, in seconds. They decide when a unit can walk again after an attack, so they
/// are part of the fight's data and aren't read from skeletons.
/// </summary>
public sealed class AnimationLengths(IReadOnlyDictionary<string, float> lengths, float death = 0f)
{
    public static readonly AnimationLengths None = new(new Dictionary<string, float>());

    /// <summary>Time for fading out on death, and for each fade of a teleport, in seconds.</summary>
    public float Death => death;

    /// <summary>Length of an animation in seconds; 0 if the card doesn't have it.</summary>
    public float this[string name] => lengths.GetValueOrDefault(name);
}
