/*
 * Checks that MessageReader rebuilds whole messages from a byte stream cut at any place, and how
 * CompressionUtility unpacks data. Plain and Packed build frames by hand, and the callback that
 * Reader passes in appends each text to _messages. Readers within a test share that list, so it
 * must be cleared between runs.
 */
using System.IO.Compression;
using Kesh.Net.Frames;

namespace Kesh.Net;

public class MessageReaderTests
{
    private readonly List<string> _messages = [];

    [Fact]
    public void Frames_come_out_whole_however_the_stream_is_cut()
    {
        byte[] stream = [.. Plain("one"), .. Plain(""), .. Packed("two, packed"), .. Plain("three")];
        for (var piece = 1; piece <= stream.Length; piece++)
        {
            _messages.Clear();
            var reader = Reader();
            foreach (var part in stream.Chunk(piece))
            {
                reader.ContinueRead(part);
            }

            Assert.Equal(["one", "", "two, packed", "three"], _messages);
        }
    }

    [Fact]
    public void Long_frames_may_wrap_around_the_end_of_the_buffer()
    {
        var text = new string('x', 250_000);
        var reader = Reader();
        for (var i = 0; i < 3; i++)
        {
            foreach (var part in Plain(text + i).Chunk(65536))
            {
                reader.ContinueRead(part);
            }
        }

        Assert.Equal([text + 0, text + 1, text + 2], _messages);
    }

    /// <summary>
    /// By Packed's layout, the third has length 0, too little for the four size bytes. The last
    /// announces 10 bytes, but its ten zeros aren't zlib data.
    /// </summary>
    [Theory]
    [InlineData("FFFFFFFF")]
    [InlineData("00040000")]
    [InlineData("7061636B0000000000000000")]
    [InlineData("7061636B0000000EFFFFFFFF00000000000000000000")]
    [InlineData("7061636B0000000E0A00000000000000000000000000")]
    public void Bytes_that_cannot_be_a_frame_end_the_stream(string bytes) =>
        Assert.Throws<InvalidDataException>(() => Reader().ContinueRead(Convert.FromHexString(bytes)));

    [Fact]
    public void Decompressed_data_that_is_too_short_is_filled_up_with_zeros()
    {
        var packed = Packed("abc")[12..];
        Assert.Equal("abc\0\0", Text(CompressionUtility.DecompressDeflate(packed, 5), 5));
        Assert.Equal("ab", Text(CompressionUtility.DecompressDeflate(packed, 2), 2));
    }

    /// <summary>
    /// The length is big-endian: 250,001 characters are 0x03D091, so the frame starts with 0, 3,
    /// D0, 91.
    /// </summary>
    internal static byte[] Plain(string text) => [0, (byte)(text.Length >> 16), (byte)(text.Length >> 8), (byte)text.Length, .. Bytes(text)];

    internal static byte[] Packed(string text)
    {
        var zlib = new MemoryStream();
        using (var stream = new ZLibStream(zlib, CompressionLevel.Optimal))
        {
            stream.Write(Bytes(text));
        }

        // Must come after the ZLibStream is disposed, which writes the last compressed bytes.
        var data = zlib.ToArray();
        // The length is big-endian and includes the four size bytes, while the size is
        // little-endian. Each gets one byte here, so only short texts fit.
        return [.. "pack"u8, 0, 0, 0, (byte)(data.Length + 4), (byte)text.Length, 0, 0, 0, .. data];
    }

    private static byte[] Bytes(string text) => System.Text.Encoding.ASCII.GetBytes(text);

    private static string Text(byte[] bytes, int length) => System.Text.Encoding.ASCII.GetString(bytes, 0, length);

    private MessageReader Reader() => new((bytes, length) => _messages.Add(Text(bytes, length)));
}
