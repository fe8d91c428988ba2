namespace Kesh.Content.Facts;

/// <summary>How icons burst out of a reward. Times are in seconds.</summary>
public abstract class EmitterSettings : Fact
{
    /// <summary>How far the icons burst.</summary>
    public RangeFloat StartScattering { get; set; } = new(20f, 40f);

    /// <summary>How far from the middle of their target they land.</summary>
    public RangeFloat EndScattering { get; set; } = new(5f, 10f);

    /// <summary>From one icon to the next.</summary>
    public float Delay { get; set; } = 0.2f;

    public int Count { get; set; } = 4;

    public float StartScale { get; set; } = 0.5f;

    public float AppearTime { get; set; } = 0.2f;

    public float FlightTime { get; set; } = 0.7f;

    public float FadeTime { get; set; } = 0.3f;

    /// <summary>What the game couldn't fly by.</summary>
    public IEnumerable<string> FindFaults()
    {
        if (Count < 1)
        {
            yield return $"{Count} icons never land, so the bars above would stay open: count is at least 1";
        }

        if (Delay < 0f || AppearTime < 0f || FlightTime < 0f || FadeTime < 0f)
        {
            yield return "No time can be below 0";
        }
    }
}

/// <summary>Of icons that fly to a figure.</summary>
public sealed class EmitterToAnchorSettings : EmitterSettings;

/// <summary>Of icons that stay where they are.</summary>
public sealed class EmitterInPlaceSettings : EmitterSettings;
