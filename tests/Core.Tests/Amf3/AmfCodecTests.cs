/*
 * Tests the AMF3 codec from both sides: exact bytes for encoding, round trips, and decoding of
 * damaged or hostile input. Decode on an instance returns the number of bytes used, or -1 after a
 * failure, and logs the reason instead of throwing. Tests that expect failures therefore hold a
 * CapturedLog, and some compare its lines. Many inputs are written as raw bytes, in which the
 * lowest bit of a length tells inline content (1) from a reference (0).
 */
using Kesh.Testing;

namespace Kesh.Core.Amf3;

public class AmfCodecTests
{
    /// <summary>
    /// After the marker 04, each byte carries seven bits, and its high bit says that more follow; a
    /// fourth byte carries eight. So 128 becomes 81 00. That makes 29 bits with a sign, from
    /// -268435456 to 268435455, and 268435456 has to be written as a double with the marker 05.
    /// Negative numbers take all four bytes.
    /// </summary>
    [Theory]
    [InlineData(0, "0400")]
    [InlineData(127, "047F")]
    [InlineData(128, "048100")]
    [InlineData(16384, "04818000")]
    [InlineData(2097152, "0480C08000")]
    [InlineData(268435455, "04BFFFFFFF")]
    [InlineData(-1, "04FFFFFFFF")]
    [InlineData(-268435456, "04C0808000")]
    [InlineData(268435456, "0541B0000000000000")]
    public void Integers_take_as_few_bytes_as_possible_and_can_be_read_back(int number, string bytes)
    {
        Assert.Equal(bytes, Convert.ToHexString(Amf.Parse(number).Encode()));
        Assert.Equal(number, Amf.Decode(Convert.FromHexString(bytes)).IntValue());
    }

    [Fact]
    public void Arrays_have_the_expected_bytes_and_refer_to_repeated_texts()
    {
        Assert.Equal("090101", Convert.ToHexString(Amf.NewArray().Encode()));
        // The key is 03 61, one inline byte "a". The equal value is 06 00, a reference to text 0,
        // and the final 01 is the empty key that ends the array.
        Assert.Equal("09010361060001", Convert.ToHexString(new Amf { ["a"] = "a" }.Encode()));
    }

    [Fact]
    public void Decoding_gives_back_every_encoded_value()
    {
        var value = Amf.Parse(new object?[] { null, true, false, -5, int.MaxValue, 0.25, "", "ä€😀", new string('ж', 40), new string('x', 70000) });
        // Only 150 keys exist, so the second half of the loop replaces the values of the first.
        for (var i = 0; i < 300; i++)
        {
            value[$"key{i % 150}"] = new Amf { ["id"] = i, ["text"] = $"key{i}", ["list"] = Amf.Parse(new[] { i, 1 }) };
        }

        var bytes = value.Encode();
        var again = new Amf();
        // The three extra bytes must be left alone, and the result must count only those of the
        // value.
        Assert.Equal(bytes.Length, again.Decode([.. bytes, 1, 2, 3], bytes.Length + 3));
        Assert.Equal(value.Dump(), again.Dump());
        Assert.Equal(bytes, again.Encode());
    }

    [Fact]
    public void A_reference_to_an_array_shares_its_content()
    {
        // The bytes stand for an array with two items. The first is an empty array, and the second refers to the same
        // array.
        var value = Amf.Decode([9, 5, 1, 9, 1, 1, 9, 2]);
        // The last 2 means index 1, because the outer array takes index 0 before its items are
        // read.
        value[0].Add("new");
        Assert.Equal("new", value[1][0].StringValue());
    }

    [Theory]
    [InlineData(2)]
    [InlineData(40)]
    public void A_repeated_key_keeps_its_place_and_has_the_last_value(int count)
    {
        List<byte> bytes = [9, 1];
        for (var i = 0; i < count; i++)
        {
            // Each entry is a key of one byte and a small integer, so i has to stay below 128.
            bytes.AddRange([3, (byte)('A' + i), 4, (byte)i]);
        }

        // The repeated "A" comes last with 99, yet it must stay the first key, and the count must
        // not grow.
        var value = Amf.Decode([.. bytes, 3, (byte)'A', 4, 99, 1]);
        Assert.Equal(count, value.AssocSize());
        Assert.Equal(("A", 99), (value.Content.Keys.First(), value.GetInt("A")));
        Assert.Equal(count - 1, value.GetInt($"{(char)('A' + count - 1)}"));
    }

    /// <summary>
    /// The inner reason is logged before the position at which the outer step gave up. For example,
    /// 06 07 61 announces three bytes of text (7 &gt;&gt; 1) but has only one. The entry 06 05 61
    /// 62 is valid and shows that a text may end exactly with the data.
    /// </summary>
    [Theory]
    [InlineData("", "Can't decode type specifier at position 0")]
    [InlineData("0600", "Missing string reference index", "Can't decode string at position 1")]
    [InlineData("07", "Unsupported value type XmlDoc at position 0")]
    [InlineData("0D", "Unsupported value type 13 at position 0")]
    [InlineData("090701", "Invalid dense array portion size at position 1")]
    [InlineData("06056162", null)]
    [InlineData("060761", "Invalid string length", "Can't decode string at position 1")]
    [InlineData("0902", "Missing array reference index at position 1")]
    [InlineData("05000000", "Can't decode double at position 1")]
    [InlineData("0903010A", "Unsupported value type Object at position 3", "Can't decode array value at position 3")]
    [InlineData("0903010600", "Missing string reference index", "Can't decode string at position 4")]
    public void Decoding_damaged_bytes_fails_and_logs_the_reason(string bytes, params string?[]? lines)
    {
        using var log = new CapturedLog();
        var data = Convert.FromHexString(bytes);
        var used = new Amf().Decode(data, data.Length);
        // A lone null can arrive as a null array or as a null element; both mean that no log line
        // is expected.
        var expected = lines?.OfType<string>().ToArray() ?? [];
        Assert.Equal(expected, log.Lines);
        Assert.Equal(expected.Length == 0 ? data.Length : -1, used);
    }

    [Fact]
    public void Values_before_the_damage_stay_readable()
    {
        using var log = new CapturedLog();
        // The key "a" is complete, and "b" has the unsupported marker 7, which is kept as its
        // type.
        var value = Amf.Decode([9, 1, 3, (byte)'a', 4, 5, 3, (byte)'b', 7]);
        Assert.Equal(5, value.GetInt("a"));
        Assert.Equal(AmfType.XmlDoc, value["b"].GetAmfType());
    }

    [Fact]
    public void A_damaged_text_reads_as_empty()
    {
        using var log = new CapturedLog();
        // The text announces four bytes (9 >> 1) and has one. Reading it as a number gives 0, and
        // it can be encoded again as an empty text.
        var value = Amf.Decode([9, 1, 3, (byte)'a', 6, 9, (byte)'b']);
        Assert.Equal(("", 0, 0, 0d), (value.GetString("a"), value.GetInt("a"), value["a"].IntValue(), value.GetDouble("a")));
        Assert.Equal("", Amf.Decode(value.Encode()).GetString("a"));
    }

    [Fact]
    public void Trees_that_are_nested_too_deeply_fail_to_decode()
    {
        using var log = new CapturedLog();
        var deep = new byte[300_000];
        // Each triple opens an array without keys whose only item is the next array, which makes
        // 100,000 levels. Decoding has to stop before the stack overflows.
        for (var i = 0; i + 3 <= deep.Length; i += 3)
        {
            (deep[i], deep[i + 1], deep[i + 2]) = (9, 3, 1);
        }

        Assert.Equal(-1, new Amf().Decode(deep, deep.Length));
        Assert.Equal(2, log.Lines.Count);
        // 512 levels around a null are still accepted, and all their bytes are used.
        Assert.Equal(512 * 3 + 1, new Amf().Decode([.. deep[..(512 * 3)], 1]));
    }

    [Fact]
    public void References_cannot_make_a_small_message_take_a_lot_of_memory()
    {
        // Each of the 40 arrays refers twice to the previous one. If the references were copied, there would be about a
        // trillion values.
        using var log = new CapturedLog();
        // The outer array announces 41 items (83 >> 1). It has index 0 and the empty array index
        // 1, so in round i the reference i * 2 means index i, the array just before.
        List<byte> bytes = [9, 83, 1, 9, 1, 1];
        for (byte i = 1; i <= 40; i++)
        {
            bytes.AddRange([9, 5, 1, 9, (byte)(i * 2), 9, (byte)(i * 2)]);
        }

        Assert.Equal(-1, new Amf().Decode([.. bytes]));
    }

    [Fact]
    public void An_array_that_contains_itself_can_be_dumped_and_encoded()
    {
        using var log = new CapturedLog();
        var loop = new Amf();
        // Both items refer to index 0, the array itself, so code that follows items without
        // noticing the loop would never finish.
        Assert.Equal(7, loop.Decode([9, 5, 1, 9, 0, 9, 0]));
        Assert.NotEmpty(loop.Dump());
        Assert.NotEmpty(loop.Encode());
        Assert.Equal(2, loop.ToMixArray().FixedLength);
    }

    [Fact]
    public void Decoding_randomly_damaged_messages_never_throws()
    {
        using var log = new CapturedLog();
        // The fixed seed gives the same messages on each run, so a failure can be repeated.
        AmfFuzzer.Run(seed: 1, rounds: 20_000);
    }
}
