namespace Kesh.Core.Chance;

/// <summary>A range of whole numbers that includes Max, unlike the content's class of the same name.</summary>
public sealed class IntInterval(int min, int max)
{
    public int Min = min;
    public int Max = max;

    public IntInterval()
        : this(0, 0)
    {
    }

    public int Length => Math.Max(Min, Max) - Math.Min(Min, Max);

    public int GetRandom() => SharedRandom.Range(Min, Max + 1);
}
