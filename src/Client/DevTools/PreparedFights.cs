using Kesh.Client.Foundation;
using Kesh.Content.Facts;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools;

/// <summary>Lets developers start the fights in <c>assets/facts</c> from anywhere in the game.</summary>
public static class PreparedFights
{
    /// <summary>
    /// Starts the fight at home. If the player is in a battle, leaves it first. Returns whether this has succeeded.
    /// </summary>
    public static Task<bool> Run(this TutorialPhaseConf phase) => Run(WriteCommand(phase));

    /// <inheritdoc cref="Run(TutorialPhaseConf)"/>
    public static Task<bool> Run(this PreconfiguredFight fight) => Run($"run_preconf_fight {fight.Id}");

    /// <summary>Reloads the game and then starts the fight.</summary>
    public static void RestartAndRun(this TutorialPhaseConf phase) => Streams.Raise(EditorEvent.RestartAndRunCommand, WriteCommand(phase));

    private static string WriteCommand(TutorialPhaseConf phase) => $"run_tutorial_fight {phase.Id}";

    private static Task<bool> Run(string command) =>
        CommandLine.Run(ConsoleCommands.Get<AppContext>().AppPhase.Value == AppPhase.Battle ? ["quit", command] : [command]);
}
