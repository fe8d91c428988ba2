namespace Kesh.Content.Facts;

/// <summary>Decides how icons burst out of a reward. Times are in seconds, distances in canvas units.</summary>
public abstract class EmitterSettings : Fact
{
    /// <summary>Distance that the icons fly in the burst.</summary>
    public RangeFloat StartScattering { get; set; } = new(20f, 40f);

    /// <summary>Distance between the middle of the target and the points where the icons land.</summary>
    public RangeFloat EndScattering { get; set; } = new(5f, 10f);

    /// <summary>Time between one icon and the next.</summary>
    public float Delay { get; set; } = 0.2f;

    public int Count { get; set; } = 4;

    public float StartScale { get; set; } = 0.5f;

    public float AppearTime { get; set; } = 0.2f;

    public float FlightTime { get; set; } = 0.7f;

    public float FadeTime { get; set; } = 0.3f;

    /// <summary>Returns messages about settings that can't work.</summary>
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

/// <summary>Settings for icons that fly to a counter.</summary>
public sealed class EmitterToAnchorSettings : EmitterSettings;

/// <summary>Settings for icons that stay near the reward.</summary>
public sealed class EmitterInPlaceSettings : EmitterSettings;
