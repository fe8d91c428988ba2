using System.Text.Json.Nodes;
using Kesh.Net.Commands;

namespace Kesh.Client.User.Commands;

/// <summary>
/// Commands that are stored on the device until the server has answered them. Only the commands that are listed here
/// can be restored.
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
