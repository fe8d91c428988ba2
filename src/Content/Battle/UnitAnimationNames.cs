namespace Kesh.Content.Battle;

/// <summary>
/// Names of the animations that every unit's skeleton has. A unit uses them unless a buff replaces them.
/// </summary>
public static class UnitAnimationNames
{
    public const string Idle = "idle";
    public const string Walk = "walk";
    public const string Run = "run";

    /// <summary>The misspelling is intentional, because all skeletons use it.</summary>
    public const string Attack = "atack";

    public static IReadOnlyList<string> All { get; } = [Idle, Walk, Run, Attack];
}
