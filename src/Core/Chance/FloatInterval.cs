/*
 * Holds two mutable floats, 0 by default, without checking their order.
 */
namespace Kesh.Core.Chance;

public sealed class FloatInterval
{
    public float Min;
    public float Max;
}
