namespace Kesh.Content.Battle;

/// <summary>The animations that every unit's skeleton has, unless a buff names others.</summary>
public static class UnitAnimationNames
{
    public const string Idle = "idle";
    public const string Walk = "walk";
    public const string Run = "run";

    /// <summary>Spelled like this in every skeleton.</summary>
    public const string Attack = "atack";

    public static IReadOnlyList<string> All { get; } = [Idle, Walk, Run, Attack];
}
