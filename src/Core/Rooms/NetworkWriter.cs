using System.Buffers.Binary;
using System.Text;

namespace Kesh.Core.Rooms;

/// <summary>Writes the fields of records one after another, without names or padding.</summary>
public sealed class NetworkWriter
{
    /// <summary>Limit for the length of a string, in UTF-8 bytes. Strings must be shorter than this.</summary>
    public const int MaxStringLength = 32768;

    private readonly NetBuffer _buffer = new();

    /// <summary>Starts the next record and overwrites the previous one.</summary>
    public void SeekZero() => _buffer.SeekZero();

    /// <summary>Returns the written bytes without copying them. They are only valid until the next record.</summary>
    public ArraySegment<byte> AsArraySegment() => _buffer.Written;

    /// <summary>
    /// Writes a signed number like <see cref="WritePackedUInt32"/>. Negative numbers take five bytes.
    /// </summary>
    public void WritePacked(int value) => WritePackedUInt32(unchecked((uint)value));

    /// <summary>
    /// Writes a number in one to five bytes. Numbers up to 240 take one byte, and numbers up to 2287 take two.
    /// </summary>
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

    /// <summary>Null is read as an empty string.</summary>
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
