/*
 * Mixes each added value into a 64-bit running hash, so the order of the calls matters, and
 * scrambles a copy when the result is read, so more can be added afterwards.
 */
namespace Kesh.Simulation.Numbers;

/// <summary>Condenses the state of a fight into one number that is the same on every machine.</summary>
internal struct StateHasher
{
    private ulong _hash;

    public readonly ulong Value
    {
        get
        {
            var hash = _hash;
            hash ^= hash >> 33;
            hash = unchecked(hash * 0xff51afd7ed558ccdUL);
            return hash ^ (hash >> 33);
        }
    }

    public void Add(ulong value) =>
        _hash = unchecked((ulong.RotateLeft(_hash ^ value, 27) * 0x9e3779b97f4a7c15UL) + 0x632be59bd9b4e019UL);

    public void Add(int value) => Add((ulong)(uint)value);

    public void Add(bool value) => Add(value ? 1UL : 0UL);

    /// <summary>
    /// Hashes the exact bits, so 0 and -0 differ although they compare equal.
    /// </summary>
    public void Add(float value) => Add((ulong)BitConverter.SingleToUInt32Bits(value));

    public void Add(string value)
    {
        // Without the length, "ab" then "c" would hash like "a" then "bc".
        Add(value.Length);
        foreach (var letter in value)
        {
            Add(letter);
        }
    }

    public void Add(LogicPoint value) => Add(((ulong)BitConverter.SingleToUInt32Bits(value.X) << 32)
        | BitConverter.SingleToUInt32Bits(value.Y));
}
