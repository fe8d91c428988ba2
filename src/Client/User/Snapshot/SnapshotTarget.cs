using Kesh.Content;
using Kesh.Core.Amf3;

namespace Kesh.Client.User.Snapshot;

/// <summary>What the parts of a snapshot go to, and the snapshot itself for parts that look at others.</summary>
internal sealed record SnapshotTarget(UserInfo User, Storage Storage, MoneyRefill Refill, Amf Snapshot);
