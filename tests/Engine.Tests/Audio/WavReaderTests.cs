using Kesh.Engine.Audio;

namespace Kesh.Engine.Tests.Audio;

public class WavReaderTests
{
    [Theory]
    [InlineData(1, 8, new byte[] { 192, 64 })]
    [InlineData(1, 16, new byte[] { 0, 64, 0, 192 })]
    [InlineData(1, 24, new byte[] { 0, 0, 64, 0, 0, 192 })]
    [InlineData(1, 32, new byte[] { 0, 0, 0, 64, 0, 0, 0, 192 })]
    [InlineData(3, 32, new byte[] { 0, 0, 0, 63, 0, 0, 0, 191 })]
    public void Every_usual_encoding_can_be_read(ushort kind, ushort bits, byte[] data)
    {
        // The first sample is at half the maximum, the second at half the minimum.
        _ = WavReader.Read("a", File(kind, 1, bits, data));
        var clip = WavReader.Read("a", File(kind, 2, bits, data));

        Assert.Equal((2, 22050, 1f / 22050), (clip.Channels, clip.SampleRate, clip.Length));
        var heard = new float[4];
        using var loop = new Kesh.Runtime.FrameLoop();
        using var engine = new AudioEngine(loop);
        var voice = engine.CreateVoice();
        voice.Clip = clip;
        voice.Play();
        engine.Mix(heard);
        Assert.Equal(0.5f, heard[0], 2);
        Assert.Equal(-0.5f, heard[1], 2);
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
                Assert.True(WavReader.Read("a", good.AsMemory(0, length)).Length <= 2f / 22050);
            }
            catch (FormatException error)
            {
                Assert.NotEmpty(error.Message);
            }
        }

        Assert.Contains("kind 85", Assert.Throws<FormatException>(() => WavReader.Read("a", File(85, 1, 16, [0, 0]))).Message);
        Assert.Throws<FormatException>(() => WavReader.Read("a", File(1, 0, 16, [0, 0])));
        Assert.Throws<FormatException>(() => WavReader.Read("a", "<html>not found</html>"u8.ToArray()));
    }

    private static byte[] File(ushort kind, ushort channels, ushort bits, byte[] data)
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        writer.Write("RIFF"u8);
        writer.Write(0);
        writer.Write("WAVEodd "u8);
        writer.Write(1);
        writer.Write((short)0);
        writer.Write("fmt "u8);
        writer.Write(16);
        writer.Write(kind);
        writer.Write(channels);
        writer.Write(22050);
        writer.Write(22050 * channels * bits / 8);
        writer.Write((ushort)(channels * bits / 8));
        writer.Write(bits);
        writer.Write("data"u8);
        writer.Write(data.Length);
        writer.Write(data);
        return stream.ToArray();
    }
}
