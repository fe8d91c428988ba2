/*
 * Exercises the collection extensions at their edges: absent, repeated and equal items, and empty
 * or null collections. The tests share just the Letters array, which none of them changes. Several
 * expectations fix which of two equal candidates wins, so a change in search order breaks them.
 */
using Kesh.Core.Collections;

namespace Kesh.Core.Utilities;

public class CollectionTests
{
    private static readonly string[] Letters = ["a", "b", "c"];

    /// <summary>
    /// An absent item has no previous one, but its next one is "a", as if it stood just before
    /// index 0.
    /// </summary>
    [Theory]
    [InlineData("a", null, "b")]
    [InlineData("b", "a", "c")]
    [InlineData("c", "b", null)]
    [InlineData("z", null, "a")] // not in the list
    public void The_previous_and_the_next_item_are_found(string item, string? previous, string? next)
    {
        Assert.Equal(previous, Letters.PrevItem(item));
        Assert.Equal(next, Letters.NextItem(item));
    }

    [Fact]
    public void A_repeated_item_counts_only_at_its_first_place()
    {
        // The item counts at index 0, so it isn't last, although the last element is equal to it.
        string[] twice = ["a", "a"];
        Assert.True(twice.IsFirst("a"));
        Assert.False(twice.IsLast("a"));
        Assert.False(Letters.IsLast("z"));
        // In an empty array an absent item does count as last, so true is no proof that the item
        // exists.
        Assert.True(Array.Empty<string>().IsLast("z"));
    }

    [Fact]
    public void The_first_of_several_equal_extremes_is_found()
    {
        (int Key, string Name)[] records = [(3, "a"), (1, "b"), (1, "c"), (3, "d")];
        // Key 1 belongs to "b" and "c", key 3 to "a" and "d"; the earlier record wins.
        Assert.Equal("b", records.FindMin(record => record.Key).Name);
        Assert.Equal("a", records.FindMax(record => record.Key).Name);
        Assert.Null(Array.Empty<string>().FindMax(text => text));
    }

    [Fact]
    public void Dictionaries_are_searched_in_their_order()
    {
        var ages = new Dictionary<string, int> { ["x"] = 5, ["y"] = 7, ["z"] = 7 };
        Assert.Equal("y", ages.FindKey(7));
        Assert.Equal("x", ages.FindKey((int age) => age < 7));
        Assert.Equal(7, ages.FindValue((string name) => name != "x"));
        Assert.Equal([7, 7], ages.FindValues(age => age > 5));
        Assert.Null(ages.FindKey(8));
        // A present value is added to, 5 + 3 = 8, while an absent key starts with 3.
        ages.AddValueAlways("x", 3);
        ages.AddValueAlways("new", 3);
        Assert.Equal(8, ages.FindMaxValue());
        Assert.Equal(3, ages.GetValueAlways("new", 0));
    }

    [Fact]
    public void Insertion_sort_leaves_items_beyond_the_given_count_alone()
    {
        List<int> list = [3, 1, 2, 0];
        // The trailing 0 is the smallest item but lies beyond the count of 3, so it stays.
        list.InsertionSort(3, (a, b) => a < b);
        Assert.Equal([1, 2, 3, 0], list);
        Assert.Throws<ArgumentOutOfRangeException>(() => list.InsertionSort(5, (a, b) => a < b));
    }

    [Fact]
    public void Checks_for_members_and_indices_accept_null()
    {
        Assert.True(3.IsOneOf(1, 2, 3));
        Assert.False("d".IsOneOf(Letters));
        Assert.False(((string?)null).IsOneOf("a", null));
        Assert.False(((int[]?)null).HasIndex(0));
        Assert.True(Letters.HasIndex(2));
    }
}
