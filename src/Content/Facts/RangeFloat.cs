/*
 * Holds a range by its start and length.
 */
namespace Kesh.Content.Facts;

public readonly record struct RangeFloat(float Start, float Length)
{
    /// <summary>
    /// For (20, 40) this is 60, not 40.
    /// </summary>
    public float End => Start + Length;
}
