namespace Kesh.Net.Frames;

/// <summary>
/// Ring buffer for received bytes. Every read returns the same array, which the next read overwrites.
/// </summary>
public sealed class CircularBuffer
{
    public const int BUFFER_SIZE = 262144;

    /// <summary>
    /// Maximum number of unread bytes. One byte always stays free, because equal indices mean an empty buffer.
    /// </summary>
    public const int Capacity = BUFFER_SIZE - 1;

    private readonly byte[] _circularBuffer = new byte[BUFFER_SIZE];
    private readonly byte[] _resultBuffer = new byte[BUFFER_SIZE];
    private int _headIndex;
    private int _tailIndex;

    public int Size => (_tailIndex - _headIndex) & (BUFFER_SIZE - 1);

    public void AddRange(ReadOnlySpan<byte> data)
    {
        if (data.Length > Capacity - Size)
        {
            throw new InvalidDataException($"No room for {data.Length} bytes: {Size} are unread.");
        }

        var first = Math.Min(data.Length, BUFFER_SIZE - _tailIndex);
        data[..first].CopyTo(_circularBuffer.AsSpan(_tailIndex));
        data[first..].CopyTo(_circularBuffer);
        _tailIndex = (_tailIndex + data.Length) & (BUFFER_SIZE - 1);
    }

    public byte[] Read(int size)
    {
        var result = PreviewRead(size);
        _headIndex = (_headIndex + size) & (BUFFER_SIZE - 1);
        return result;
    }

    /// <summary>Reads bytes without removing them.</summary>
    public byte[] PreviewRead(int size)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(size);
        ArgumentOutOfRangeException.ThrowIfGreaterThan(size, Size);
        var first = Math.Min(size, BUFFER_SIZE - _headIndex);
        _circularBuffer.AsSpan(_headIndex, first).CopyTo(_resultBuffer);
        _circularBuffer.AsSpan(0, size - first).CopyTo(_resultBuffer.AsSpan(first));
        return _resultBuffer;
    }
}
