using System.Runtime.InteropServices;

namespace Kesh.Simulation.Numbers;

/// <summary>
/// The seeded random generator of battles: a permuted congruential generator with 64 bits of state and 32 bits of
/// output. It is written here because all machines in a battle must draw the same numbers, whatever their runtime.
/// </summary>
public sealed class FightRandom
{
    private const ulong Multiplier = 6364136223846793005UL;
    private const ulong Increment = 1442695040888963407UL;
    private ulong _state;

    public FightRandom(int seed)
    {
        _state = Increment + (uint)seed;
        NextBits();
        NextBits();
    }

    /// <summary>The position in the sequence. Generators with equal states draw equal numbers.</summary>
    public ulong State => _state;

    /// <summary>
    /// Returns a whole number from 0 up to <paramref name="count"/>, which is excluded. All are equally likely.
    /// </summary>
    public int Next(int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(count);
        var bound = (uint)count;
        uint bits;
        // Draw again if the number would make small results more likely. This test needs a slow division, which a quick
        // comparison makes unnecessary for most numbers.
        do
        {
            bits = NextBits();
        }
        while (bits < bound && bits < (uint)-count % bound);

        return (int)(bits % bound);
    }

    /// <summary>
    /// Returns a whole number from <paramref name="min"/> up to <paramref name="max"/>, which is excluded.
    /// </summary>
    public int Next(int min, int max) => min + Next(max - min);

    /// <summary>Returns a number between the two bounds, both included.</summary>
    public float NextFloat(float min, float max) => min + ((max - min) * ((NextBits() >> 8) / 16777215f));

    /// <summary>
    /// Returns a random element of a list that isn't empty. If there is only one element, no number is drawn.
    /// </summary>
    public T Pick<T>(IReadOnlyList<T> list) => list[list.Count == 1 ? 0 : Next(list.Count)];

    public void Shuffle<T>(List<T> list)
    {
        var items = CollectionsMarshal.AsSpan(list);
        for (var i = items.Length; i > 1; i--)
        {
            var j = Next(i);
            (items[i - 1], items[j]) = (items[j], items[i - 1]);
        }
    }

    private uint NextBits()
    {
        var old = _state;
        _state = unchecked((old * Multiplier) + Increment);
        var shifted = (uint)(((old >> 18) ^ old) >> 27);
        return uint.RotateRight(shifted, (int)(old >> 59));
    }
}
