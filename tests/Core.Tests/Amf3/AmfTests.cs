/*
 * Pins down how an Amf value behaves when it is read, changed, looped over, printed and converted
 * to other objects. Two rules run through the tests. The indexer adds an undefined child when a
 * key is missing, while the getters leave the value as it is. A value can also hold a dense list
 * beside its keyed children; IndexedSize counts the first and AssocSize the second.
 */
using Kesh.Testing;

namespace Kesh.Core.Amf3;

public class AmfTests
{
    private enum Colour { Red = 3 }

    [Fact]
    public void Reading_a_missing_key_by_index_adds_it_but_getters_do_not()
    {
        var value = Amf.NewArray();
        Assert.Equal(7, value.GetInt("a", 7));
        Assert.False(value.ContainsKey("a"));

        Assert.True(value["a"].IsUndef());
        Assert.True(value.ContainsKey("a"));
        // The key now exists and holds an undefined child, which reads as 0. The default of 7 only
        // applies while the key is absent, as in the first read above.
        Assert.Equal(0, value.GetInt("a", 7));
    }

    [Fact]
    public void Reading_a_text_by_key_makes_it_an_array()
    {
        Amf value = "abc";
        // Reading by key changes the value itself: the text is lost, and the only child is the
        // undefined one that this read has added.
        Assert.True(value["a"].IsUndef());
        Assert.Equal("", value.StringValue());
        Assert.Equal(1, value.AssocSize());
    }

    [Fact]
    public void Positions_beyond_the_dense_list_read_as_undefined_and_cannot_be_set()
    {
        var value = Amf.Parse(new[] { 1, 2, 3 });
        // Index 5 lies past the three items, so the read gives an undefined value that is not part
        // of the list. What Add does to it is gone at the next read.
        value[5].Add(1);
        Assert.True(value[5].IsUndef());
        Assert.Equal(3, value.IndexedSize());
        using var log = new CapturedLog();
        // The index equals the size, so an assignment cannot append either. It is logged and
        // ignored, whereas a negative index throws.
        value[3] = 9;
        Assert.Equal(["Can't set value at index 3; size of array is 3"], log.Lines);
        Assert.Throws<ArgumentOutOfRangeException>(() => value[-1]);
    }

    [Fact]
    public void Keys_keep_their_order_when_values_are_replaced_removed_and_added()
    {
        var value = new Amf();
        for (var i = 0; i < 40; i++)
        {
            value[$"k{i}"] = i;
        }

        // A replaced key keeps its place, but a key that is removed and added again moves to the
        // end. So k3 stays third from the front, after k0 and k2, and k1 comes last.
        value["k3"] = 99;
        value.Unset("k1");
        value["k1"] = 100;

        var keys = value.Content.Keys.ToArray();
        Assert.Equal(40, keys.Length);
        Assert.Equal(["k0", "k2", "k3", "k4"], keys[..4]);
        Assert.Equal("k1", keys[^1]);
        Assert.Equal(99, value.GetInt("k3"));
        Assert.All(Enumerable.Range(4, 36), i => Assert.Equal(i, value.GetInt($"k{i}")));
    }

    [Fact]
    public void A_loop_visits_the_keyed_children_or_the_dense_ones_if_there_are_no_keys()
    {
        var value = Amf.Parse(new[] { 1, 2 });
        Assert.Equal([1, 2], Numbers(value));
        // One keyed child is enough to hide the dense 1 and 2 from the loop and from ToList.
        value["x"] = 5;
        Assert.Equal([5], Numbers(value));
        Assert.Equal([5], value.ToList().Select(v => v.IntValue()));

        using var log = new CapturedLog();
        // The 3 is converted to an Amf for the call. Looping over a value that is not an array
        // yields nothing and logs a line instead of throwing.
        Assert.Empty(Numbers(3));
        Assert.Equal(["Try to iterator for not array amf"], log.Lines);

        static List<int> Numbers(Amf array)
        {
            var numbers = new List<int>();
            foreach (Amf child in array)
            {
                numbers.Add(child);
            }

            return numbers;
        }
    }

    [Fact]
    public void A_loop_may_read_missing_keys_and_also_visits_them()
    {
        var value = new Amf { ["a"] = 1 };
        // Read touches its key for each item that the loop yields, and the first touch adds the
        // key while the loop is running. The loop must go on and reach the new entry, so "a" alone
        // becomes "a", "b".
        Assert.Equal(["a", "b"], Read("b", value.Content.Select(entry => entry.Key)));
        Assert.Equal(["a", "b", "c"], Read("c", value.Content.Keys));
        Assert.Equal([1, 0, 0, 0], Read("d", value.Content.Values.Select(child => child.IntValue())));
        foreach (Amf child in value)
        {
            // Reading "x" turns each child into an array, even the number 1. Reading "e" adds a
            // fifth child, which the same loop still visits, so it has an "x" as well.
            _ = (child["x"], value["e"]);
        }

        Assert.Equal(5, value.AssocSize());
        Assert.All(value.ToList(), child => Assert.True(child.ContainsKey("x")));

        List<T> Read<T>(string key, IEnumerable<T> loop) => [.. loop.Where(_ => value[key].IsUndef())];
    }

    /// <summary>
    /// A number that lies halfway goes to its even neighbour (2.5 to 2, 3.5 to 4), while a text
    /// loses its fraction ("42.9" to 42). 2147483647.4 still rounds down into the range of an int.
    /// </summary>
    [Theory]
    [InlineData(2.5, 2)]
    [InlineData(3.5, 4)]
    [InlineData(-0.5, 0)]
    [InlineData(2147483647.4, int.MaxValue)]
    [InlineData("42", 42)]
    [InlineData(" 42 ", 42)]
    [InlineData("-42", -42)]
    [InlineData("42.9", 42)]
    [InlineData("4.29e1", 42)]
    [InlineData("", 0)]
    [InlineData(true, 1)]
    public void Values_of_any_kind_can_be_read_as_integers(object plain, int expected)
    {
        Assert.Equal(expected, Amf.Parse(plain).IntValue());
        Assert.Equal(expected, Amf.Parse(plain).LongValue());
    }

    /// <summary>
    /// 2147483647.5 would round up to 2147483648, one more than an int can hold.
    /// </summary>
    [Theory]
    [InlineData(2147483647.5, "Value was either too large or too small for an Int32.")]
    [InlineData(double.NaN, "Value was either too large or too small for an Int32.")]
    [InlineData("abc", "integer parse error")]
    public void Unreadable_integers_are_0_and_logged(object plain, string line)
    {
        using var log = new CapturedLog();
        Assert.Equal(0, Amf.Parse(plain).IntValue());
        Assert.Equal([line], log.Lines);
    }

    [Theory]
    [InlineData(1.0, "1")]
    [InlineData(0.1, "0.1")]
    [InlineData(1e15, "1E+15")]
    [InlineData(0.00001, "1E-05")]
    [InlineData(-7, "-7")]
    [InlineData(false, "0")]
    [InlineData(null, "")]
    public void Values_of_any_kind_can_be_read_as_text(object? plain, string expected) => Assert.Equal(expected, Amf.Parse(plain).StringValue());

    [Fact]
    public void Longs_enums_and_dictionaries_can_be_converted()
    {
        // The source type decides, not the size of the number: even a long of 5 becomes a Double.
        // Integer keys of a dictionary become texts.
        Assert.Equal(AmfType.Double, Amf.Parse(5L).GetAmfType());
        Assert.Equal(3, Amf.Parse(Colour.Red).IntValue());
        Assert.Equal(["1", "2"], Amf.Parse(new Dictionary<int, string> { [1] = "a", [2] = "b" }).Content.Keys);
    }

    [Fact]
    public void The_text_form_shows_keys_values_and_nesting()
    {
        var value = new Amf { ["a"] = 1, ["b"] = "x" };
        // A comma and a space follow each child, even the last one. Keyed children are also
        // followed by an indented blank line, which the dense list below does not have.
        Assert.Equal(" {\n    \"a\":1, \n    \"b\":\"x\", \n    \n }", value.ToString());
        Assert.Equal(" [\n     {\n        \"a\":1, \n        \n     }, \n ]", Amf.Parse(new[] { new Amf { ["a"] = 1 } }).Dump());
    }

    [Fact]
    public void A_value_can_be_converted_to_plain_objects_and_back()
    {
        var value = Amf.Parse(new object?[] { true, 2, 0.5, "t", null, new[] { 1 } });
        value["key"] = "v";
        var mix = value.ToMixArray();

        // The null at position 4 comes back as an empty text, so it does not survive the
        // conversion.
        Assert.Equal([true, 2, 0.5, "t", ""], mix.Fixed[..5]);
        Assert.Equal(1, mix.Ary(5)!.Int(0));
        Assert.Equal("v", mix["key"]);
        Assert.Equal("{ key=v;  }", mix.ToString());
        Assert.Equal("[ 1;  ]", mix.Ary(5)!.ToString());
        // Only the total is compared, one keyed and six dense children, not how they are divided
        // between the two kinds.
        Assert.Equal(value.AssocSize() + value.IndexedSize(), Amf.Parse(mix).AssocSize() + Amf.Parse(mix).IndexedSize());
    }
}
