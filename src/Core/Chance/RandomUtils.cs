using System.Numerics;
using Kesh.Runtime;

namespace Kesh.Core.Chance;

/// <summary>Random choices. Methods without a generator as a parameter use one that the whole process shares.</summary>
public static class RandomUtils
{
    private const string EmptyList = "list must be non empty or null";

    public static T? GetRandom<T>(this IReadOnlyList<T>? list, T? defaultValue = default) =>
        list is not { Count: > 0 } ? defaultValue
        : list.Count == 1 ? list[0]
        : list[SharedRandom.Range(0, list.Count)];

    /// <summary>Returns a random element. If there is only one, the generator isn't used.</summary>
    public static T GetRandom<T>(this IReadOnlyList<T>? list, Random generator) =>
        list is not { Count: > 0 } ? throw new ArgumentException(EmptyList)
        : list.Count == 1 ? list[0]
        : list[generator.Next(0, list.Count)];

    public static TValue GetRandom<TKey, TValue>(this IReadOnlyDictionary<TKey, TValue>? dictionary) =>
        dictionary is not { Count: > 0 }
            ? throw new ArgumentException("dictionary must be non empty or null")
            : dictionary.Values.ElementAt(SharedRandom.Range(0, dictionary.Count));

    public static int GetRandomIndex<T>(this IReadOnlyList<T>? list) =>
        list is not { Count: > 0 } ? throw new ArgumentException(EmptyList) : SharedRandom.Range(0, list.Count);

    /// <summary>Returns a random key by its weight. The caller passes the sum of all weights.</summary>
    public static TKey GetRandomWithWeight<TKey>(this IReadOnlyDictionary<TKey, float>? weights, float sumWeight) =>
        GetAtWeight(weights, SharedRandom.Range(0f, sumWeight));

    /// <summary>
    /// Returns the key for a number between 0 and the sum of the weights. Each key covers a part of this range that is
    /// as long as its weight. A boundary belongs to the earlier key.
    /// </summary>
    public static TKey GetAtWeight<TKey>(this IReadOnlyDictionary<TKey, float>? weights, float draw)
    {
        if (weights is not { Count: > 0 })
        {
            throw new ArgumentException(EmptyList);
        }

        foreach (var (key, weight) in weights)
        {
            if (draw >= MathF.Min(0f, weight) && draw <= MathF.Max(0f, weight))
            {
                return key;
            }

            draw -= weight;
        }

        Log.Error("No item with weight...");
        return weights.First().Key;
    }

    public static void Shuffle<T>(this IList<T> list) => Shuffle(list, Random.Shared);

    /// <summary>Shuffles from the end, using one random number for each element except the first.</summary>
    public static void Shuffle<T>(this IList<T> list, Random generator)
    {
        for (var n = list.Count; n > 1;)
        {
            var k = generator.Next(n--);
            (list[n], list[k]) = (list[k], list[n]);
        }
    }

    /// <summary>
    /// Increases or reduces the number at random by up to this share of it, and then rounds it. 0.25 means a quarter.
    /// </summary>
    public static int Randomize(this int input, float percent) =>
        (int)MathF.Round(input + SharedRandom.Range(-input * percent, input * percent));

    /// <summary>Returns true with this probability, given in percent or from 0 to 1.</summary>
    public static bool TryChance(float value, bool asPercent = true) =>
        asPercent ? TryChancePercent(value) : TryChanceNormalized(value);

    public static bool TryChancePercent(float value) => SharedRandom.Range(0f, 100f) < value;

    public static bool TryChanceNormalized(float value) => SharedRandom.Range(0f, 1f) < value;

    /// <summary>Returns a random point around the target, at the same height.</summary>
    public static Vector3 RangeByXZ(this Vector3 target, float range)
    {
        var x = target.X + SharedRandom.Range(-range, range);
        return new Vector3(x, target.Y, target.Z + SharedRandom.Range(-range, range));
    }
}
