using System.Text.Json.Nodes;
using Kesh.Net.Commands;

namespace Kesh.Client.User.Commands;

/// <summary>
/// The commands that the device keeps until they are answered. Nothing else is ever made from what it kept.
/// </summary>
public static class CachedCommands
{
    public static readonly IReadOnlyDictionary<string, Func<JsonObject, CommandBase>> Restorers =
        new Dictionary<string, Func<JsonObject, CommandBase>>
        {
            [FightFinishCommand.Identity] = FightFinishCommand.FromCache,
            [SetTutorialPhaseCommand.Identity] = SetTutorialPhaseCommand.FromCache,
        };
}
