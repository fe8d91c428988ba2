using Kesh.Core.Chance;

namespace Kesh.Content.Battle;

/// <summary>
/// A range from which random numbers are drawn. The numbers differ between machines, so fights must not use them.
/// </summary>
public sealed partial class FloatInterval : ContentEntity
{
    [Inline] public FloatIntervalData Data;

    public float GetRandom() => SharedRandom.Range(Data.Min, Data.Max);

    public sealed partial class FloatIntervalData : ContentEntity
    {
        public float Min;
        public float Max;
    }
}

/// <summary>
/// A range from which whole random numbers are drawn. The maximum isn't included, unless it equals the minimum.
/// </summary>
public sealed partial class IntInterval : ContentEntity
{
    [Inline] public IntIntervalData Data;

    public float GetRandom() => SharedRandom.Range(Data.Min, Data.Max);

    public sealed partial class IntIntervalData : ContentEntity
    {
        public int Min;
        public int Max;
    }
}
