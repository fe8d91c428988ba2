namespace Kesh.Content.Facts;

/// <summary>
/// What appears on the field at one moment of a fight. The moment belongs to one unit or bullet and can have targets,
/// such as the units on which a talent is cast.
/// </summary>
public sealed class MomentShow
{
    public GroundShow? Ground { get; set; }

    public FlightShow? Flight { get; set; }

    public EffectShow? Effect { get; set; }

    /// <summary>Played where the moment happens. A talent's record names the sound of its cast.</summary>
    [Asset(AssetKind.Sound)] public string Sound { get; set; } = "";

    /// <summary>How much the field shakes. A hit castle shakes it by 0.5, a falling one by 1.6.</summary>
    [AtLeast(0), AtMost(2)] public float Shake { get; set; }
}

/// <summary>An area on the ground, below the units.</summary>
public sealed class GroundShow
{
    [Asset(AssetKind.Effect), Required] public string Picture { get; set; } = "";

    /// <summary>Half of the area's width and height, in cells.</summary>
    [Above(0)] public float Radius { get; set; } = 0.5f;

    /// <summary>Height of the area relative to its width, both counted in cells.</summary>
    [Above(0)] public float Depth { get; set; } = 1f;

    [Share] public float Opacity { get; set; } = 1f;

    /// <summary>Whether each target gets an area of its own.</summary>
    public bool OnTargets { get; set; }

    /// <summary>Whether the area is left out while many others are visible.</summary>
    public bool IsMinor { get; set; }
}

/// <summary>Something that flies to each target in an arc. It lands when the talent has its effect.</summary>
public sealed class FlightShow
{
    /// <summary>A bullet's drawing.</summary>
    [Asset(AssetKind.Effect), Required] public string Picture { get; set; } = "";

    /// <summary>Size relative to a bullet.</summary>
    [Above(0)] public float Size { get; set; } = 1.8f;

    /// <summary>Duration of the flight. It is shorter if the talent has its effect sooner.</summary>
    [Above(0)] public float Seconds { get; set; } = 0.45f;

    /// <summary>Height of the arc, in world units.</summary>
    public float Height { get; set; } = 0.8f;

    /// <summary>How many fly to each target, one after the other.</summary>
    [Above(0), AtMost(10)] public int Count { get; set; } = 1;
}

/// <summary>A short effect above the units.</summary>
public sealed class EffectShow
{
    [Asset(AssetKind.Effect), Required] public string Picture { get; set; } = "";

    [Above(0)] public float Size { get; set; } = 1f;

    /// <summary>Whether the effect appears on each target.</summary>
    public bool OnTargets { get; set; }

    /// <summary>
    /// Whether the effect appears beside the number that shows the damage of each target, so that it covers neither the
    /// number nor the target.
    /// </summary>
    public bool BesideNumbers { get; set; }
}
