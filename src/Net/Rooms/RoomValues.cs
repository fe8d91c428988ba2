/*
 * Writes each value as a one-byte kind followed by its content, and a set of properties as a
 * one-byte count followed by key and value pairs, so the reading methods must mirror the writing
 * ones step by step.
 */
using LiteNetLib.Utils;

namespace Kesh.Net.Rooms;

/// <summary>Reads and writes the properties of rooms and players. Each value is a text or an integer.</summary>
public static class RoomValues
{
    private const byte Number = 0;
    private const byte Text = 1;

    /// <summary>
    /// Any type other than int or string, even long or byte, fails at the cast. An int takes five
    /// bytes: the kind and four of content.
    /// </summary>
    public static void PutValue(this NetDataWriter writer, object value)
    {
        if (value is int number)
        {
            writer.Put(Number);
            writer.Put(number);
        }
        else
        {
            writer.Put(Text);
            writer.Put((string)value);
        }
    }

    /// <exception cref="FormatException">The value is neither a text nor an integer.</exception>
    public static object GetValue(this NetDataReader reader) => reader.GetByte() switch
    {
        Number => reader.GetInt(),
        Text => reader.GetString(),
        var kind => throw new FormatException($"a property of kind {kind}"),
    };

    public static void PutProperties(this NetDataWriter writer, IReadOnlyDictionary<string, object> properties)
    {
        // The count must fit into one byte, so at most 255 properties.
        writer.Put((byte)properties.Count);
        foreach (var (key, value) in properties)
        {
            writer.Put(key);
            writer.PutValue(value);
        }
    }

    public static Dictionary<string, object> GetProperties(this NetDataReader reader)
    {
        var properties = new Dictionary<string, object>();
        for (var left = reader.GetByte(); left > 0; left--)
        {
            // The key is read before the value, as C# evaluates the index first. If a key repeats,
            // its last value wins.
            properties[reader.GetString()] = reader.GetValue();
        }

        return properties;
    }
}
