using Kesh.Core.Amf3;

namespace Kesh.Client.User.Snapshot;

/// <param name="Key">Name of the part in the server's messages.</param>
/// <param name="Apply">Applies the value that the server sent.</param>
/// <param name="Forget">
/// Restores the default value for a player for whom the server has never sent one. Null for collections, because they
/// are already empty then.
/// </param>
internal sealed record SnapshotPart(string Key, Action<SnapshotTarget, Amf> Apply, Action<SnapshotTarget>? Forget = null);
