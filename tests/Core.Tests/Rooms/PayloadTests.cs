/*
 * Fixes the byte layout that NetworkWriter and NetworkReader share, and checks how DataFactory
 * reads and reuses records. The tests compare written bytes with hex texts and read them back
 * after Replace has given the reader its input. Names is the sample record: a packed count
 * followed by that many texts.
 */
using Kesh.Testing;

namespace Kesh.Core.Rooms;

public class PayloadTests
{
    private readonly NetworkWriter _writer = new();
    private readonly NetworkReader _reader = new();

    /// <summary>
    /// The rows lie at the edges of each form. Up to 240, the byte is the value. Up to 2287, two
    /// bytes hold the value less 240: 1000 gives 760 = 2 × 256 + 248, so F1 + 2 = F3, then F8. Up
    /// to 67823, F9 precedes the value less 2288, high byte first. Beyond that, FA or FB precedes
    /// the plain value in three or four bytes, low byte first: 67824 is 0x0108F0, hence F0 08 01.
    /// </summary>
    [Theory]
    [InlineData(0u, "00")]
    [InlineData(240u, "F0")]
    [InlineData(241u, "F101")]
    [InlineData(1000u, "F3F8")]
    [InlineData(2287u, "F8FF")]
    [InlineData(2288u, "F90000")]
    [InlineData(67823u, "F9FFFF")]
    [InlineData(67824u, "FAF00801")]
    [InlineData(16777215u, "FAFFFFFF")]
    [InlineData(16777216u, "FB00000001")]
    [InlineData(uint.MaxValue, "FBFFFFFFFF")]
    public void Packed_numbers_take_the_shortest_form(uint value, string bytes)
    {
        _writer.WritePackedUInt32(value);
        // The flag after the number is read correctly only if the reader consumed exactly the
        // number's bytes.
        _writer.Write(true);

        Assert.Equal(bytes + "01", Convert.ToHexString(_writer.AsArraySegment()));
        Read(bytes + "01");
        Assert.Equal(value, _reader.ReadPackedUInt32());
        Assert.True(_reader.ReadBoolean());
    }

    [Fact]
    public void Fields_follow_each_other_without_padding()
    {
        _writer.Write(-2);
        _writer.Write(1f);
        _writer.Write("aж");
        _writer.Write((string?)null);
        _writer.Write(7u);

        // Numbers are stored low byte first. The length before a text counts UTF-8 bytes, not
        // characters: "aж" takes three, so it starts with 0300. A null text is written as length 0
        // and therefore reads back as an empty text.
        Assert.Equal("FEFFFFFF0000803F030061D0B6000007000000", Convert.ToHexString(_writer.AsArraySegment()));
        _reader.Replace([.. _writer.AsArraySegment()]);
        Assert.Equal(-2, _reader.ReadInt32());
        Assert.Equal(1f, _reader.ReadSingle());
        Assert.Equal("aж", _reader.ReadString());
        Assert.Equal("", _reader.ReadString());
        Assert.Equal(7u, _reader.ReadUInt32());
    }

    [Fact]
    public void Texts_that_are_too_long_can_be_neither_written_nor_read()
    {
        var longest = new string('x', 32767);
        _writer.Write(longest);
        _reader.Replace([.. _writer.AsArraySegment()]);
        Assert.Equal(longest, _reader.ReadString());

        var error = Assert.Throws<IndexOutOfRangeException>(() => _writer.Write(longest + "x"));
        Assert.Equal("Serialize(string) too long: 32768", error.Message);
        // The bytes 00 80 are the length 32768, low byte first. No text follows, so the error
        // shows that the length is checked before any text is read.
        Read("0080");
        error = Assert.Throws<IndexOutOfRangeException>(() => _reader.ReadString());
        Assert.Equal("ReadString() too long: 32768", error.Message);
    }

    [Fact]
    public void Reading_past_the_end_fails()
    {
        _reader.Replace(new byte[64]);
        for (var i = 0; i < 64; i++)
        {
            _reader.ReadBoolean();
        }

        var error = Assert.Throws<IndexOutOfRangeException>(() => _reader.ReadBoolean());
        Assert.Equal("NetworkReader:ReadByte out of range:NetBuf sz:64 pos:64", error.Message);
    }

    /// <summary>
    /// An unreadable record gives null and one log line, not an exception. The last row announces a
    /// text of 65535 bytes, which is above the limit of 32767.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("01")] // one item is announced, but none follows
    [InlineData("FBFFFFFF7F")] // two billion items
    [InlineData("01FF7F41")] // a text of 32767 bytes, of which one follows
    [InlineData("01FFFF41")]
    public void A_damaged_record_is_logged_and_dropped_without_large_allocations(string bytes)
    {
        using var log = new CapturedLog();
        var before = GC.GetAllocatedBytesForCurrentThread();

        Assert.Null(DataFactory.Read(typeof(Names), _reader, Convert.FromHexString(bytes)));

        Assert.Single(log.Lines);
        // The bound leaves room for an exception and a log line, but not for memory reserved for
        // two billion items.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 200_000);
    }

    [Fact]
    public void Released_records_are_reused()
    {
        // The factory is static, so it is reset here and at the end to keep the records of
        // different tests apart.
        DataFactory.Reset();
        var first = DataFactory.Create<Names>();
        DataFactory.Release(first);
        // A record released twice must still be handed out only once. Otherwise two users would
        // share one object and overwrite each other's data.
        DataFactory.Release(first);
        Assert.Same(first, DataFactory.Create<Names>());
        Assert.NotSame(first, DataFactory.Create<Names>());

        _writer.SeekZero();
        new Names { All = ["a", "b"] }.Serialize(_writer);
        var read = (Names)DataFactory.Read(typeof(Names), _reader, [.. _writer.AsArraySegment()])!;
        Assert.Equal(["a", "b"], read.All);
        Assert.Equal("{\n  \"All\": [\n    \"a\",\n    \"b\"\n  ]\n}", read.ToString());
        DataFactory.Reset();
    }

    private void Read(string bytes) => _reader.Replace(Convert.FromHexString(bytes));

    public sealed class Names : BaseData
    {
        public List<string> All { get; init; } = [];

        public override void Serialize(NetworkWriter writer)
        {
            writer.WritePackedUInt32((uint)All.Count);
            All.ForEach(writer.Write);
        }

        public override void Deserialize(NetworkReader reader)
        {
            // A reused record may still hold entries from its last use.
            All.Clear();
            // The list grows only as texts are actually read, so a false count fails at the end of
            // the input without reserving memory first.
            for (var left = reader.ReadCount(); left > 0; left--)
            {
                All.Add(reader.ReadString());
            }
        }
    }
}
