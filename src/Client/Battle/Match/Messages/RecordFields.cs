/*
 * Extends the network writer and reader with cells, lists and nested records, which the messages
 * combine into their own formats. Each kind is read back in the order in which it was written,
 * because nothing in the stream marks where a value begins. A list is its count followed by its
 * items.
 */
using Kesh.Core.Rooms;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.Match.Messages;

/// <summary>Writes and reads the kinds of fields that several messages contain.</summary>
internal static class RecordFields
{
    public static void Write(this NetworkWriter writer, Coords coords)
    {
        writer.WritePacked(coords.Row);
        writer.WritePacked(coords.Col);
        // The flag follows the row and column even if the cell has no value, so a cell always
        // takes three reads.
        writer.Write(coords.HasValue);
    }

    public static Coords ReadCoords(this NetworkReader reader)
    {
        var (row, col) = (reader.ReadPacked(), reader.ReadPacked());
        // Without the flag, the two numbers already read are discarded.
        return reader.ReadBoolean() ? new Coords(row, col) : default;
    }

    public static void Write<T>(this NetworkWriter writer, List<T> list, Action<NetworkWriter, T> write)
    {
        writer.WritePacked(list.Count);
        foreach (var item in list)
        {
            write(writer, item);
        }
    }

    public static void Write<T>(this NetworkWriter writer, List<T> list)
        where T : INetworkSerializable => writer.Write(list, static (to, item) => item.Serialize(to));

    /// <summary>Replaces the content of the list.</summary>
    public static void Read<T>(this NetworkReader reader, List<T> list, Func<NetworkReader, T> read)
    {
        list.Clear();
        for (var left = reader.ReadCount(); left > 0; left--)
        {
            list.Add(read(reader));
        }
    }

    public static void Read<T>(this NetworkReader reader, List<T> list)
        where T : INetworkSerializable, new() => reader.Read(list, static from => from.Read<T>());

    public static T Read<T>(this NetworkReader reader)
        where T : INetworkSerializable, new()
    {
        // If T is a struct such as SquadUnitInfo, Deserialize fills this local variable, so the
        // filled value must be returned.
        var record = new T();
        record.Deserialize(reader);
        return record;
    }
}
