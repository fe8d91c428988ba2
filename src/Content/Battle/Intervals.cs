using Kesh.Core.Chance;

namespace Kesh.Content.Battle;

/// <summary>A range of numbers. Its draws are for the bots' pauses, never for what both machines must know.</summary>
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

/// <summary>A range of whole numbers; its upper end is never drawn.</summary>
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
