using System.Buffers.Binary;
using System.Text;

namespace Kesh.Core.Rooms;

/// <summary>Writes the fields of room records: little-endian, one after the other, without names or padding.</summary>
public sealed class NetworkWriter
{
    /// <summary>Strings stay below this many bytes.</summary>
    public const int MaxStringLength = 32768;

    private readonly NetBuffer _buffer = new();

    /// <summary>Starts the next record over the bytes of the last one.</summary>
    public void SeekZero() => _buffer.SeekZero();

    /// <summary>What was written, not copied: valid until the next record.</summary>
    public ArraySegment<byte> AsArraySegment() => _buffer.Written;

    /// <summary>The same form for signed numbers: ids and counts are short, negative ones take five bytes.</summary>
    public void WritePacked(int value) => WritePackedUInt32(unchecked((uint)value));

    /// <summary>Small numbers take few bytes: one up to 240, two up to 2287, at most five.</summary>
    public void WritePackedUInt32(uint value)
    {
        switch (value)
        {
            case <= 240:
                _buffer.Append(1)[0] = (byte)value;
                break;
            case <= 2287:
                var two = _buffer.Append(2);
                two[0] = (byte)(241 + ((value - 240) >> 8));
                two[1] = (byte)(value - 240);
                break;
            case <= 67823:
                var three = _buffer.Append(3);
                three[0] = 249;
                BinaryPrimitives.WriteUInt16BigEndian(three[1..], (ushort)(value - 2288));
                break;
            case <= 0xFFFFFF:
                BinaryPrimitives.WriteUInt32LittleEndian(_buffer.Append(4), (value << 8) | 250);
                break;
            default:
                var five = _buffer.Append(5);
                five[0] = 251;
                BinaryPrimitives.WriteUInt32LittleEndian(five[1..], value);
                break;
        }
    }

    public void Write(int value) => BinaryPrimitives.WriteInt32LittleEndian(_buffer.Append(4), value);

    public void Write(uint value) => BinaryPrimitives.WriteUInt32LittleEndian(_buffer.Append(4), value);

    public void Write(float value) => BinaryPrimitives.WriteSingleLittleEndian(_buffer.Append(4), value);

    public void Write(bool value) => _buffer.Append(1)[0] = value ? (byte)1 : (byte)0;

    /// <summary>Null arrives as the empty text.</summary>
    public void Write(string? value)
    {
        var count = value == null ? 0 : Encoding.UTF8.GetByteCount(value);
        if (count >= MaxStringLength)
        {
            throw new IndexOutOfRangeException($"Serialize(string) too long: {value!.Length}");
        }

        BinaryPrimitives.WriteUInt16LittleEndian(_buffer.Append(2), (ushort)count);
        if (count > 0)
        {
            Encoding.UTF8.GetBytes(value, _buffer.Append(count));
        }
    }
}
