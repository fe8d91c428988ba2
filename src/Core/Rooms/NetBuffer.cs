/*
 * Keeps one byte array and one position, which NetworkWriter advances with Append and
 * NetworkReader with Read. For writing, SeekZero restarts the same array, and Written covers what
 * lies before the position. For reading, Replace takes over the caller's array, and Read throws
 * when it would pass the end.
 */
using Kesh.Runtime;

namespace Kesh.Core.Rooms;

/// <summary>A growing buffer with a position for writing or reading.</summary>
internal sealed class NetBuffer
{
    private const int InitialSize = 64;
    private const float GrowthFactor = 1.5f;
    private const int SizeWarning = 128 * 1024 * 1024;

    private byte[] _bytes = new byte[InitialSize];
    private int _position;

    public int Remaining => _bytes.Length - _position;

    public ArraySegment<byte> Written => new(_bytes, 0, _position);

    public void SeekZero() => _position = 0;

    public void Replace(byte[] bytes)
    {
        _bytes = bytes;
        _position = 0;
    }

    /// <summary>Returns space for the next bytes, and enlarges the buffer if necessary.</summary>
    public Span<byte> Append(int count)
    {
        // Grows even if the bytes would fill the array exactly: at position 60 of 64, a count of 4
        // enlarges it to 96.
        if (_position + count >= _bytes.Length)
        {
            Grow(_position + count);
        }

        _position += count;
        // Fill this span before the next Append, which may move the buffer to a new array.
        return _bytes.AsSpan(_position - count, count);
    }

    public ReadOnlySpan<byte> Read(int count)
    {
        if (count > Remaining)
        {
            throw new IndexOutOfRangeException($"NetworkReader:ReadByte out of range:{this}");
        }

        _position += count;
        return _bytes.AsSpan(_position - count, count);
    }

    public override string ToString() => $"NetBuf sz:{_bytes.Length} pos:{_position}";

    private void Grow(int written)
    {
        var size = _bytes.Length;
        do
        {
            size = (int)MathF.Ceiling(size * GrowthFactor);
            if (size > SizeWarning)
            {
                Log.Warning($"NetworkBuffer size is {size} bytes!");
            }
        }
        while (written >= size);

        Array.Resize(ref _bytes, size);
    }
}
