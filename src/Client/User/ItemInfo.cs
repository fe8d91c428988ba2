/*
 * Pairs an item id with a count, for grid cells and network messages.
 */
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Rooms;

namespace Kesh.Client.User;

/// <summary>An item and a number of its copies.</summary>
public sealed class ItemInfo : INetworkSerializable, IGridCell
{
    public int ItemId { get; set; }

    public int Count { get; set; }

    public Item? Item { get; set; }

    public int Id => ItemId;

    public ItemInfo Clone() => new() { ItemId = ItemId, Count = Count, Item = Item };

    IGridCell IGridCell.Clone() => Clone();

    /// <summary>
    /// Writes only the id and the count, in the order in which Deserialize reads them.
    /// </summary>
    public void Serialize(NetworkWriter writer)
    {
        writer.WritePackedUInt32((uint)ItemId);
        writer.WritePackedUInt32((uint)Count);
    }

    /// <summary>
    /// Leaves Item as it was, so after a new id is read, Item may no longer match it.
    /// </summary>
    public void Deserialize(NetworkReader reader)
    {
        ItemId = (int)reader.ReadPackedUInt32();
        Count = (int)reader.ReadPackedUInt32();
    }
}
