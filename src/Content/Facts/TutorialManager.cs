using System.Diagnostics.CodeAnalysis;

namespace Kesh.Content.Facts;

/// <summary>Finds the player's current phase of the tutorial.</summary>
public sealed class TutorialManager(DB facts, IPlayer player)
{
    public IReadOnlyList<TutorialPhaseConf> TutorialPhases { get; } = [.. facts.GetAll<TutorialPhaseConf>()];

    /// <summary>
    /// Whether the current phase has <see cref="TutorialPhaseConf.HideFightRewards"/>; false after the tutorial.
    /// </summary>
    public bool HideFightRewards => TryGetTutorialPhase(out var phase) && phase.HideFightRewards;

    /// <summary>Returns false if the tutorial is finished.</summary>
    public bool TryGetTutorialPhase([NotNullWhen(true)] out TutorialPhaseConf? phase)
    {
        phase = TutorialPhases.ElementAtOrDefault(player.TutorialPhaseIndex);
        return phase != null;
    }

    public bool AllowHandOnHome(int phaseIndex) => TutorialPhases.ElementAtOrDefault(phaseIndex)?.AllowHandOnHome ?? true;
}
