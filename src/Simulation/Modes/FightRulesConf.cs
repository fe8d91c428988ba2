using Kesh.Content.Adventure;
using Kesh.Content.Economy;
using Kesh.Content.Facts;

namespace Kesh.Simulation.Modes;

/// <summary>The settings of a battle that determine its rules.</summary>
public sealed record FightRulesConf
{
    /// <summary>The league whose table of rounds is used. Co-op battles have their own table instead.</summary>
    public required Leagues League { get; init; }

    /// <summary>The tutorial fight, or null. A developer's test fight counts as one.</summary>
    public TutorialPhaseConf? Tutorial { get; init; }

    /// <summary>
    /// The bot whose record contains some of the rules. Null in online battles, unless a bot has replaced the opponent
    /// in a duel.
    /// </summary>
    public Bot? Bot { get; init; }

    /// <summary>Modifiers of the adventure run, with their ranks.</summary>
    public IReadOnlyList<(AdventureModifiers Modifier, int Rank)> Modifiers { get; init; } = [];

    // The following settings are for developers.
    public float SpeedFactor { get; init; } = 1f;

    public bool IsPreparationEndless { get; init; }

    public (float Timer, float Factor)? OverrideBoost { get; init; }

    public (float Timer, float Factor)? OverrideFinalBoost { get; init; }
}
