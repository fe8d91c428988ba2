using Kesh.Simulation.Units;

namespace Kesh.Simulation.Modes;

/// <summary>
/// Seconds in which the opponent's units appear before a fight. They lengthen the round, so they are the same for
/// everybody and known without a display.
/// </summary>
public static class RevealDuration
{
    public const float Popup = 1f;
    public const float AfterPopup = 0.33333334f;
    public const float FadeOut = 0.2f;

    /// <summary>For the units that stood there before, and again for the new ones.</summary>
    public const float Appear = 0.5f;
    public const float BetweenAppears = 0.3f;
    public const float End = 0.033333335f;

    /// <param name="opponents">The units that are revealed; mobs are not.</param>
    /// <param name="isPvp">Between players all steps run, with or without units.</param>
    public static float Get(IEnumerable<BattleUnit> opponents, bool isPvp)
    {
        var steps = isPvp ? 2 : opponents.Where(unit => unit.Team != Team.Mob).Select(unit => unit.IsStationary).Distinct().Count();
        return steps switch { 0 => 1.5666667f, 1 => 2.0666666f, _ => 2.8666666f };
    }
}
