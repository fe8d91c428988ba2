/*
 * Stores a length, not an end: new(20f, 40f) runs from 20 to 60.
 */
namespace Kesh.Client.Meta.Home.FlyOuts;

public readonly record struct RangeFloat(float Start, float Length)
{
    public float End => Start + Length;
}
