using System.Diagnostics.CodeAnalysis;

namespace Kesh.Content.Facts;

/// <summary>Knows where in the tutorial the player is.</summary>
public sealed class TutorialManager(DB facts, IPlayer player)
{
    public IReadOnlyList<TutorialPhaseConf> TutorialPhases { get; } = [.. facts.GetAll<TutorialPhaseConf>()];

    /// <summary>Whether the current phase's fight ends without showing rewards.</summary>
    public bool HideFightRewards => TryGetTutorialPhase(out var phase) && phase.HideFightRewards;

    /// <summary>False when the tutorial is over.</summary>
    public bool TryGetTutorialPhase([NotNullWhen(true)] out TutorialPhaseConf? phase)
    {
        phase = TutorialPhases.ElementAtOrDefault(player.TutorialPhaseIndex);
        return phase != null;
    }

    public bool AllowHandOnHome(int phaseIndex) => TutorialPhases.ElementAtOrDefault(phaseIndex)?.AllowHandOnHome ?? true;
}
