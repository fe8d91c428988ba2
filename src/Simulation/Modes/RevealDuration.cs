using Kesh.Simulation.Units;

namespace Kesh.Simulation.Modes;

/// <summary>
/// Durations of the steps in which the opponent's units are revealed before a fight, in seconds. They lengthen the
/// round, so they must be the same on all machines and can't depend on a display.
/// </summary>
public static class RevealDuration
{
    public const float Popup = 1f;
    public const float AfterPopup = 0.33333334f;
    public const float FadeOut = 0.2f;

    /// <summary>
    /// Time in which the opponent's stationary units appear. The others appear afterwards and take equally long.
    /// </summary>
    public const float Appear = 0.5f;
    public const float BetweenAppears = 0.3f;
    public const float End = 0.033333335f;

    /// <param name="opponents">The opponent's units. Mobs among them don't count.</param>
    /// <param name="isPvp">
    /// Whether the battle began online. If so, the reveal always takes equally long, whichever units the opponent has.
    /// </param>
    public static float Get(IEnumerable<BattleUnit> opponents, bool isPvp)
    {
        var steps = isPvp ? 2 : opponents.Where(unit => unit.Team != Team.Mob).Select(unit => unit.IsStationary).Distinct().Count();
        return steps switch { 0 => 1.5666667f, 1 => 2.0666666f, _ => 2.8666666f };
    }
}
