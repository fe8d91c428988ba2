using System.Buffers.Binary;

namespace Kesh.Net.Frames;

/// <summary>
/// Splits a received stream into message bodies. A plain frame consists of a length and the body; a compressed frame
/// consists of "pack", two lengths and the compressed body. Throws an <see cref="InvalidDataException"/> if the data
/// can't be a frame; the rest of the stream is useless then.
/// </summary>
public sealed class MessageReader(Action<byte[], int> onMessageRead)
{
    public const int MIN_HEADER_SIZE = 4;
    public const int ZIPPED_HEADER_SIZE = 12;

    private readonly CircularBuffer _circularBuffer = new();
    private bool _wasHeaderRead;
    private bool _isPacked;
    private int _totalMessageLength;
    private int _unpackedMessageLength;

    /// <summary>
    /// Whether compressed frames are accepted. Servers refuse them: games never send any, and a short compressed frame
    /// could make the server reserve much memory.
    /// </summary>
    public bool TakesPacked { get; init; } = true;

    public static bool IsPacked(ReadOnlySpan<byte> frame) => frame.StartsWith("pack"u8);

    /// <summary>
    /// Passes on every complete body, in order. The array of an uncompressed body is reused after the callback.
    /// </summary>
    public void ContinueRead(ReadOnlySpan<byte> received)
    {
        // The buffer gets only as many bytes as fit. Complete messages are read before it gets more, so it never
        // overflows.
        while (received.Length > 0)
        {
            var part = Math.Min(received.Length, CircularBuffer.Capacity - _circularBuffer.Size);
            _circularBuffer.AddRange(received[..part]);
            received = received[part..];
            ReadMessages();
        }
    }

    private void ReadMessages()
    {
        while ((_wasHeaderRead || TryReadHeader()) && _circularBuffer.Size >= _totalMessageLength)
        {
            _wasHeaderRead = false;
            var body = _circularBuffer.Read(_totalMessageLength);
            if (_isPacked)
            {
                body = CompressionUtility.DecompressDeflate(
                    body.AsMemory(0, _totalMessageLength), _unpackedMessageLength);
            }

            onMessageRead(body, _unpackedMessageLength);
        }
    }

    private bool TryReadHeader()
    {
        if (_circularBuffer.Size < MIN_HEADER_SIZE)
        {
            return false;
        }

        _isPacked = TakesPacked && IsPacked(_circularBuffer.PreviewRead(MIN_HEADER_SIZE));
        if (_isPacked && _circularBuffer.Size < ZIPPED_HEADER_SIZE)
        {
            return false;
        }

        var header = _circularBuffer.Read(_isPacked ? ZIPPED_HEADER_SIZE : MIN_HEADER_SIZE);
        if (_isPacked)
        {
            _totalMessageLength = BinaryPrimitives.ReadInt32BigEndian(header.AsSpan(4)) - 4;
            _unpackedMessageLength = BinaryPrimitives.ReadInt32LittleEndian(header.AsSpan(8));
        }
        else
        {
            _totalMessageLength = BinaryPrimitives.ReadInt32BigEndian(header);
            _unpackedMessageLength = _totalMessageLength;
        }

        if (_totalMessageLength is < 0 or > CircularBuffer.Capacity)
        {
            throw new InvalidDataException($"A message can't hold {_totalMessageLength} bytes.");
        }

        _wasHeaderRead = true;
        return true;
    }
}
