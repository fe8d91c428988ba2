using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Snapshot;

/// <summary>
/// Everything that is needed to apply one part of a snapshot. The whole snapshot is included, because some parts depend
/// on others.
/// </summary>
internal sealed record SnapshotTarget(UserInfo User, Storage Storage, MoneyRefill Refill, Amf Snapshot);
