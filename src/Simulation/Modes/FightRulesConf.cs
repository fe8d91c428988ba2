using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Content.Facts;

namespace Kesh.Simulation.Modes;

/// <summary>What a battle is played with.</summary>
public sealed record FightRulesConf
{
    /// <summary>Whose table of rounds counts.</summary>
    public required Leagues League { get; init; }

    /// <summary>A scripted fight.</summary>
    public TutorialPhaseConf? Tutorial { get; init; }

    /// <summary>The opponent, when the game plays him itself.</summary>
    public Bot? Bot { get; init; }

    /// <summary>The run's modifiers and their ranks.</summary>
    public IReadOnlyList<(AdventureModifiers Modifier, int Rank)> Modifiers { get; init; } = [];

    // For trying things out.
    public float SpeedFactor { get; init; } = 1f;

    public bool IsPreparationEndless { get; init; }

    public (float Timer, float Factor)? OverrideBoost { get; init; }

    public (float Timer, float Factor)? OverrideFinalBoost { get; init; }
}
