namespace Kesh.Simulation.Definitions;

/// <summary>
/// Paths of an effect on one's own unit and on an opponent's. The fight knows no viewer, so the view chooses.
/// </summary>
public readonly record struct FxPaths(string Ally, string Enemy)
{
    public bool IsEmpty => string.IsNullOrEmpty(Ally) && string.IsNullOrEmpty(Enemy);

    /// <summary>Where the opponent's path is only a variation: empty means the same as one's own.</summary>
    public static FxPaths WithVariation(string path, string opponentPath) =>
        new(path, string.IsNullOrEmpty(opponentPath) ? path : opponentPath);
}
