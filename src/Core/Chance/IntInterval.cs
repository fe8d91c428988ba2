namespace Kesh.Core.Chance;

/// <summary>Whole numbers from Min to Max, both included. The content's interval of the same name excludes Max.</summary>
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
