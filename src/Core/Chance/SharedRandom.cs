namespace Kesh.Core.Chance;

/// <summary>
/// Random numbers for effects and for decisions of a single client, such as a bot's moves. If several clients have to
/// calculate the same result, use a generator with a shared seed instead.
/// </summary>
public static class SharedRandom
{
    /// <summary>Returns a number from min to max, excluding max. If max isn't greater than min, returns min.</summary>
    public static int Range(int min, int max) => max > min ? Random.Shared.Next(min, max) : min;

    /// <summary>Returns a number from min to max, including both.</summary>
    public static float Range(float min, float max) =>
        min + ((max - min) * (Random.Shared.Next((1 << 24) + 1) / (float)(1 << 24)));

    /// <summary>Returns a random element. Throws if the list is empty.</summary>
    public static T GetRandom<T>(IReadOnlyList<T> list) =>
        list.Count > 0 ? list[Range(0, list.Count)] : throw new ArgumentException("list length can't be zero");
}
