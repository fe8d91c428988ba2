using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Snapshot;

/// <summary>What a snapshot's parts are applied to, and the snapshot itself for parts that depend on others.</summary>
internal sealed record SnapshotTarget(UserInfo User, Storage Storage, MoneyRefill Refill, Amf Snapshot);
