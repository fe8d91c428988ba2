using System.Text.Json.Nodes;
using Kesh.Net.Commands;

namespace Kesh.Client.User.Commands;

/// <summary>
/// Commands that the device stores until the server has answered them. Stored data can't create any other command.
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
