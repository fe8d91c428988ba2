/*
 * Builds small WAV files in memory and checks what WavReader makes of them. PCM with 16 bits in
 * one or two channels must give the right samples and length, while other encodings and damaged
 * input must end in a FormatException. File writes the bytes for these tests; the HTML text stands
 * for input that is no sound at all.
 */
using Kesh.Engine.Audio;

namespace Kesh.Engine.Tests.Audio;

public class WavReaderTests
{
    [Theory]
    [InlineData(1, 1, 2)]
    [InlineData(1, 2, 1)]
    [InlineData(0xFFFE, 2, 1)]
    public void Samples_of_16_bits_can_be_read_in_mono_and_stereo(ushort kind, ushort channels, int frames)
    {
        // The fifth byte is half a sample, which is left out.
        var clip = WavReader.Read("a", File(kind, channels, 16, [0, 64, 0, 192, 1]));
        Assert.Equal((channels, 22050, (float)frames / 22050), (clip.Channels, clip.SampleRate, clip.Length));
        // Each sample is two bytes with the low one first: 0, 64 is 0x4000, and 0, 192 is 0xC000,
        // which is -0x4000 as a signed number.
        Assert.Equal([0x4000, -0x4000], clip.Samples.ToArray());
    }

    [Theory]
    [InlineData(1, 2, 8)]
    [InlineData(1, 2, 24)]
    [InlineData(3, 2, 32)]
    [InlineData(85, 2, 16)]
    [InlineData(1, 0, 16)]
    [InlineData(1, 6, 16)]
    public void Other_encodings_are_refused_with_advice(ushort kind, ushort channels, ushort bits)
    {
        // 48 bytes are a whole number of frames in each case that has channels, such as 8 frames
        // of 6 bytes for stereo with 24 bits, so leftover bytes are not the reason for the
        // refusal.
        var error = Assert.Throws<FormatException>(() => WavReader.Read("a", File(kind, channels, bits, new byte[48])));
        Assert.Contains("save it as PCM with 16 bits, in mono or stereo", error.Message);
    }

    [Fact]
    public void Broken_files_are_refused_with_a_reason()
    {
        var good = File(1, 1, 16, [1, 2, 3, 4]);
        for (var length = 0; length < good.Length; length++)
        {
            // A file that was cut off anywhere is either still a valid sound or gives a clear error.
            try
            {
                // The whole file holds two mono samples, so a shorter one can't last longer than 2
                // / 22050 seconds. An exception of another type than FormatException fails the
                // test.
                Assert.True(WavReader.Read("a", good.AsMemory(0, length)).Length <= 2f / 22050);
            }
            catch (FormatException error)
            {
                Assert.NotEmpty(error.Message);
            }
        }

        Assert.Throws<FormatException>(() => WavReader.Read("a", "<html>not found</html>"u8.ToArray()));
    }

    private static byte[] File(ushort kind, ushort channels, ushort bits, byte[] data)
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        writer.Write("RIFF"u8);
        // The size of the whole file is left at 0, so these tests pass only if the reader gets by
        // without it.
        writer.Write(0);
        writer.Write("WAVEodd "u8);
        // The unknown chunk has one byte of content and one of padding, because RIFF chunks start
        // at even offsets. A reader that skips just one byte would miss "fmt ".
        writer.Write(1);
        writer.Write((short)0);
        writer.Write("fmt "u8);
        // 26 bytes are the 16 common ones and 10 more. For kind 0xFFFE the last two of these hold
        // the real encoding, here 1 for PCM.
        writer.Write(26);
        writer.Write(kind);
        writer.Write(channels);
        writer.Write(22050);
        writer.Write(22050 * channels * bits / 8);
        writer.Write((ushort)(channels * bits / 8));
        writer.Write(bits);
        writer.Write(0L);
        writer.Write((short)1);
        writer.Write("data"u8);
        writer.Write(data.Length);
        writer.Write(data);
        return stream.ToArray();
    }
}
