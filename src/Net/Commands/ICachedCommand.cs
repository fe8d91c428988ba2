using System.Text.Json.Nodes;

namespace Kesh.Net.Commands;

/// <summary>A command that must not get lost when the game ends before the answer comes.</summary>
public interface ICachedCommand
{
    /// <summary>Tells the entry's class when it is read back; never changes, since devices keep it.</summary>
    string ClassIdentity { get; }

    JsonObject ToCache();
}
