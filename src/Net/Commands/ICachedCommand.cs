using System.Text.Json.Nodes;

namespace Kesh.Net.Commands;

/// <summary>
/// A command that is saved on the device, so that it isn't lost if the game ends before the answer comes.
/// </summary>
public interface ICachedCommand
{
    /// <summary>
    /// Identifies the command's class in saved entries. It must never change, because devices keep old entries.
    /// </summary>
    string ClassIdentity { get; }

    JsonObject ToCache();
}
