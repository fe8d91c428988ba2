namespace Kesh.Net.Frames;

/// <summary>A ring of received bytes. Reads are copied into one buffer, which the next read uses again.</summary>
public sealed class CircularBuffer
{
    public const int BUFFER_SIZE = 262144;

    /// <summary>Equal indices mean an empty ring, so one place always stays free.</summary>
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

    /// <summary>The same bytes stay unread.</summary>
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
