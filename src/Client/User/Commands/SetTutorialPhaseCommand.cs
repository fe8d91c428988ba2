/*
 * Reports the tutorial phase to the server and converts itself to and from JSON, so both
 * conversions must use the same key.
 */
using System.Text.Json.Nodes;
using Kesh.Net.Commands;

namespace Kesh.Client.User.Commands;

public sealed class SetTutorialPhaseCommand(int index)
    : GameCommandBase("setTutorialPhase", ("tutorialPhaseIndex", index)), ICachedCommand
{
    /// <summary>
    /// Differs from this class's actual namespace, so don't derive it from the type.
    /// </summary>
    public const string Identity = "Modules.ServerConnection.Commands.SetTutorialPhaseCommand";

    public string ClassIdentity => Identity;

    public static SetTutorialPhaseCommand FromCache(JsonObject json) => new((int)json["Index"]!);

    public JsonObject ToCache() => new() { ["Index"] = index };
}
