namespace Kesh.Simulation.Definitions;

/// <summary>
/// Paths of a visual effect: one for units of the viewer's side and one for all others. The view chooses one, because
/// the fight doesn't know who is watching.
/// </summary>
public readonly record struct FxPaths(string Ally, string Enemy)
{
    public bool IsEmpty => string.IsNullOrEmpty(Ally) && string.IsNullOrEmpty(Enemy);

    /// <summary>
    /// Creates the paths of a visual effect that may look different for opponents. If <paramref name="opponentPath"/>
    /// is empty, the effect looks the same for both sides.
    /// </summary>
    public static FxPaths WithVariation(string path, string opponentPath) =>
        new(path, string.IsNullOrEmpty(opponentPath) ? path : opponentPath);
}
