using Kesh.Core.Amf3;

namespace Kesh.Client.User.Snapshot;

/// <param name="Key">In the server's messages.</param>
/// <param name="Apply">Takes what was told.</param>
/// <param name="Forget">Goes back to what a player has of whom it was never told. None for collections: they are empty by then.</param>
internal sealed record SnapshotPart(string Key, Action<SnapshotTarget, Amf> Apply, Action<SnapshotTarget>? Forget = null);
