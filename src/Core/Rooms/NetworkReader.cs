using System.Buffers.Binary;
using System.Text;

namespace Kesh.Core.Rooms;

/// <summary>Reads what <see cref="NetworkWriter"/> has written. Throws if the bytes end too early.</summary>
public sealed class NetworkReader
{
    private readonly NetBuffer _buffer = new();

    /// <summary>Starts reading at the beginning of these bytes, which aren't copied.</summary>
    public void Replace(byte[] bytes) => _buffer.Replace(bytes);

    public uint ReadPackedUInt32()
    {
        uint first = _buffer.Read(1)[0];
        switch (first)
        {
            case <= 240:
                return first;
            case <= 248:
                return 240 + (256 * (first - 241)) + _buffer.Read(1)[0];
            case 249:
                return 2288u + BinaryPrimitives.ReadUInt16BigEndian(_buffer.Read(2));
            case 250:
                var three = _buffer.Read(3);
                return three[0] | ((uint)three[1] << 8) | ((uint)three[2] << 16);
            default:
                return ReadUInt32();
        }
    }

    public int ReadPacked() => unchecked((int)ReadPackedUInt32());

    /// <summary>
    /// Reads the length of a list. Throws if it exceeds the number of bytes left, because each element needs at least
    /// one. This way, no memory is allocated for an impossible length.
    /// </summary>
    public int ReadCount()
    {
        var count = ReadPackedUInt32();
        return count <= _buffer.Remaining
            ? (int)count
            : throw new IndexOutOfRangeException($"NetworkReader:ReadCount out of range: ({count}) {_buffer}");
    }

    public int ReadInt32() => BinaryPrimitives.ReadInt32LittleEndian(_buffer.Read(4));

    public uint ReadUInt32() => BinaryPrimitives.ReadUInt32LittleEndian(_buffer.Read(4));

    public float ReadSingle() => BinaryPrimitives.ReadSingleLittleEndian(_buffer.Read(4));

    public bool ReadBoolean() => _buffer.Read(1)[0] == 1;

    public string ReadString()
    {
        int count = BinaryPrimitives.ReadUInt16LittleEndian(_buffer.Read(2));
        if (count >= NetworkWriter.MaxStringLength)
        {
            throw new IndexOutOfRangeException($"ReadString() too long: {count}");
        }

        if (count > _buffer.Remaining)
        {
            throw new IndexOutOfRangeException($"NetworkReader:ReadBytes out of range: ({count}) {_buffer}");
        }

        return Encoding.UTF8.GetString(_buffer.Read(count));
    }
}
