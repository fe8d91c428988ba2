using System.Buffers.Binary;
using Kesh.Runtime;

namespace Kesh.Core.Rooms;

/// <summary>Converts the contents of events to bytes and back.</summary>
/// <remarks>
/// Null becomes no bytes. An integer becomes a zero byte and four bytes with its value. A record becomes one byte with
/// the number of its event, followed by its fields.
/// </remarks>
public sealed class RoomPayloads
{
    private const byte Integer = 0;

    private readonly Dictionary<byte, Type> _types = [];
    private readonly Dictionary<Type, byte> _codes = [];
    private readonly NetworkWriter _writer = new();
    private readonly NetworkReader _reader = new();

    public void Register(byte code, Type record)
    {
        _types[code] = record;
        _codes[record] = code;
    }

    public byte[] Encode(object? content)
    {
        switch (content)
        {
            case null:
                return [];
            case int number:
                var bytes = new byte[5];
                BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(1), number);
                return bytes;
            case INetworkSerializable record when _codes.TryGetValue(record.GetType(), out var code):
                _writer.SeekZero();
                record.Serialize(_writer);
                return [code, .. _writer.AsArraySegment()];
            default:
                throw new ArgumentException($"{content.GetType().Name} can't be sent to a room");
        }
    }

    /// <summary>
    /// Decodes the content of an event. If the bytes are invalid, this is logged and the result is false.
    /// </summary>
    public bool TryDecode(ReadOnlySpan<byte> bytes, out object? content)
    {
        content = null;
        if (bytes.IsEmpty)
        {
            return true;
        }

        if (bytes[0] == Integer && bytes.Length == 5)
        {
            content = BinaryPrimitives.ReadInt32LittleEndian(bytes[1..]);
        }
        else if (_types.TryGetValue(bytes[0], out var type))
        {
            // DataFactory logs errors itself.
            content = DataFactory.Read(type, _reader, bytes[1..].ToArray());
        }
        else
        {
            Log.Error($"#{NetworkUtils.Tag}# A payload of an unknown kind was dropped: {bytes[0]}, {bytes.Length} bytes");
        }

        return content != null;
    }
}
