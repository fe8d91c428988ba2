/*
 * Reads one parsed sample through the different families of JSON helpers and pins how each treats
 * a missing, null or mistyped value. Lenient reads fall back, reads with a default throw on a
 * wrong type, and exact reads convert nothing. Further tests cover casts, numbered entries,
 * writing and unreadable input.
 */
using System.Text;
using Kesh.Core.Amf3;
using Kesh.Core.Json;
using Kesh.Testing;

namespace Kesh.Core.Utilities;

public class JsonTests
{
    /// <summary>
    /// Shared by several tests, which just read it.
    /// </summary>
    private static readonly Dictionary<string, object?> Data = JsonUtils.DeserializeAlwaysDict(
        """{"number": 12, "text": "12", "word": "abc", "half": 2.5, "none": null, "inner": {"yes": true}, "list": [1, "b"]}""")!;

    /// <summary>
    /// Text with digits is parsed and 2.5 becomes 2; whatever can't become a number gives the
    /// fallback -1.
    /// </summary>
    [Theory]
    [InlineData("number", 12)]
    [InlineData("text", 12)]
    [InlineData("half", 2)]
    [InlineData("word", -1)]
    [InlineData("inner", -1)]
    [InlineData("none", -1)]
    [InlineData("missing", -1)]
    public void Lenient_reads_never_fail(string name, int expected) =>
        Assert.Equal(expected, JsonUtils.JsonGetIntAlways(name, Data, -1));

    [Fact]
    public void Reads_with_a_default_fail_on_a_value_of_the_wrong_type_and_log_it()
    {
        using var log = new CapturedLog();
        // Missing and null both take the default silently. A present value of the wrong type
        // doesn't: it is logged and thrown.
        Assert.Equal(5, JsonUtils.JsonGetInt("missing", Data, 5));
        Assert.Equal(5, JsonUtils.JsonGetInt("none", Data, 5));
        Assert.Empty(log.Lines);

        var error = Assert.Throws<InvalidDataException>(() => JsonUtils.JsonGetInt("word", Data, 5));

        Assert.Equal(["JsonGet ERROR. Cant convert field 'word' with value:'abc' to type: Int32"], log.Lines);
        Assert.StartsWith(
            "Get(Dictionary<string,object>).word Int32 Msg:Get(Dictionary<string,object>).word Msg:", error.Message);
        Assert.Throws<InvalidDataException>(() => JsonUtils.JsonGetInt("missing", Data));
        Assert.Equal("JsonGet ERROR, Cant get field with name:missing;", log.Lines[1]);
    }

    [Fact]
    public void Reads_without_conversion_need_the_exact_type()
    {
        // The type of the fallback decides what is asked for. Whole numbers are stored as long, so
        // the int read misses and the long read finds 12.
        Assert.Equal(-1, JsonUtils.JsonTryGet("number", Data, -1));
        Assert.Equal(12L, JsonUtils.JsonTryGet("number", Data, -1L));
        Assert.Equal(true, JsonUtils.GetByPath(Data, "inner", "yes"));
        Assert.Equal("b", JsonUtils.Get<string>(Data["list"], 1));
        Assert.Empty(JsonUtils.JsonGetDict("word", Data));
    }

    [Fact]
    public void Values_can_be_cast_to_integers_floats_and_enums()
    {
        // The smallest integer marks text that can't be read.
        Assert.Equal(int.MinValue, JsonUtils.CastToInt("x1"));
        // Halves go to the even neighbour: 2.5 to 2, but 3.5 to 4.
        Assert.Equal((2, 4), (JsonUtils.CastToInt(2.5), JsonUtils.CastToInt(3.5)));
        Assert.Equal(1.5f, JsonUtils.CastToSystem.Single((Amf)"1.5"));
        Assert.Equal(3f, JsonUtils.CastToSystem.Single((Amf)3));
        // Names must match in case, while digits are taken as the enum's number.
        Assert.Equal(DayOfWeek.Sunday, JsonUtils.ParseEnum("friday", DayOfWeek.Sunday));
        Assert.Equal(DayOfWeek.Friday, JsonUtils.ParseEnum("Friday", DayOfWeek.Sunday));
        Assert.Equal(DayOfWeek.Friday, JsonUtils.ParseEnum("5", DayOfWeek.Sunday));
    }

    [Fact]
    public void Numbered_entries_are_counted_from_one()
    {
        var data = JsonUtils.DeserializeAlwaysDict("""{"good": {"2": "9", "1": "7"}, "bad": {"3": "7"}}""")!;
        // The keys are positions, so "1" fills index 0 although it comes second in the text: 7 *
        // 10, then 9 * 10. A lone "3" lies outside the array, and a missing field gives the array
        // passed in.
        JsonUtils.GetEnums(out var array, [], "good", data, number => number * 10);
        Assert.Equal([70, 90], array);
        Assert.Throws<IndexOutOfRangeException>(() => JsonUtils.GetEnums(out array, [], "bad", data, number => number));
        JsonUtils.GetEnums(out array, [1], "missing", data, number => number);
        Assert.Equal([1], array);
    }

    [Fact]
    public void Objects_are_written_as_json_and_unreadable_texts_give_null()
    {
        Assert.Equal("""{"yes":true}""", JsonUtils.Serialize(JsonUtils.JsonGetDict("inner", Data)));
        Assert.Null(JsonUtils.Deserialize(""));
        // The parser meets half of a surrogate pair here as an escape, and in the next line as the
        // character itself.
        Assert.Null(JsonUtils.Deserialize("""{"name": "\ud83d"}"""));
        Assert.Null(JsonUtils.Deserialize("[\"\ud83d\"]"));
        Assert.Null(JsonUtils.DeserializeAlwaysDict("[1]"));
        var text = new StringBuilder();
        // Names and values alternate. The pair with null is left out, and the nested array becomes
        // an object.
        JsonUtils.ParamsPairsTo(true, text, new object?[] { "a", 1, "b", null, "c", new object[] { "d", "e" } });
        Assert.Equal(""","a" : 1,"c": {"d" : "e"}""", text.ToString());
    }
}
