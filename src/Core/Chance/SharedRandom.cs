namespace Kesh.Core.Chance;

/// <summary>
/// Chance that nobody has to repeat: views, sounds, tips. What all clients of a battle must agree on draws from the
/// generator that the battle hands in.
/// </summary>
public static class SharedRandom
{
    /// <summary>From min to max, max excluded.</summary>
    public static int Range(int min, int max) => max > min ? Random.Shared.Next(min, max) : min;

    /// <summary>From min to max, both included.</summary>
    public static float Range(float min, float max) =>
        min + ((max - min) * (Random.Shared.Next((1 << 24) + 1) / (float)(1 << 24)));

    /// <summary>An element of a list that must have one; <see cref="RandomUtils"/> also takes empty lists.</summary>
    public static T GetRandom<T>(IReadOnlyList<T> list) =>
        list.Count > 0 ? list[Range(0, list.Count)] : throw new ArgumentException("list length can't be zero");
}
