namespace Kesh.Client.Meta.Home.FlyOuts;

/// <summary>How icons burst out of a reward. Times are in seconds.</summary>
public sealed record EmitterSettings
{
    public static EmitterSettings Default { get; } = new();

    /// <summary>How far the icons burst.</summary>
    public RangeFloat StartScattering { get; init; } = new(20f, 40f);

    /// <summary>How far from the middle of their target they land.</summary>
    public RangeFloat EndScattering { get; init; } = new(5f, 10f);

    /// <summary>From one icon to the next.</summary>
    public float Delay { get; init; } = 0.2f;

    public int Count { get; init; } = 4;

    public float StartScale { get; init; } = 0.5f;

    public float AppearTime { get; init; } = 0.2f;

    public float FlightTime { get; init; } = 0.7f;

    public float FadeTime { get; init; } = 0.3f;
}
