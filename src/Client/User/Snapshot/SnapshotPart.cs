using Kesh.Core.Amf3;

namespace Kesh.Client.User.Snapshot;

/// <param name="Key">Name of the part in the server's messages.</param>
/// <param name="Apply">Applies the value that the server sent.</param>
/// <param name="Forget">
/// Restores the default value. Called when another player logs in and the server doesn't send their value. Null if
/// there is nothing to restore here.
/// </param>
internal sealed record SnapshotPart(string Key, Action<SnapshotTarget, Amf> Apply, Action<SnapshotTarget>? Forget = null);
