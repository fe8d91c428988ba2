/*
 * Checks random choices, weighted draws, shuffles and intervals. Where the use of the generator
 * matters, two generators with the same seed are compared; where a range matters, many draws are
 * collected in a set. Log lines count as results too.
 */
using Kesh.Core.Chance;
using Kesh.Testing;

namespace Kesh.Core.Utilities;

public class RandomTests
{
    [Fact]
    public void Choosing_from_a_single_element_draws_no_random_number()
    {
        var used = new Random(5);
        var untouched = new Random(5);

        // A hidden draw would put this generator one step ahead of its twin, and the next numbers
        // would differ.
        Assert.Equal("a", new[] { "a" }.GetRandom(used));
        Assert.Equal(untouched.Next(), used.Next());

        new[] { "a", "b" }.GetRandom(used);
        // Two elements cost exactly one draw of this form, which the twin repeats to stay level.
        untouched.Next(0, 2);
        Assert.Equal(untouched.Next(), used.Next());
        Assert.Throws<ArgumentException>(() => Array.Empty<int>().GetRandom(used));
        Assert.Equal(9, Array.Empty<int>().GetRandom(9));
        Assert.Throws<ArgumentException>(() => SharedRandom.GetRandom(Array.Empty<int>()));
    }

    /// <summary>
    /// Key "a" weighs 2 and "b" 3, so draws up to and including 2 give "a", and those above it up
    /// to 5 give "b".
    /// </summary>
    [Theory]
    [InlineData(0f, "a")]
    [InlineData(2f, "a")]
    [InlineData(2.01f, "b")]
    [InlineData(5f, "b")]
    [InlineData(7f, "a")] // beyond the sum of the weights: the first key
    public void A_draw_chooses_keys_by_their_weights(float draw, string key)
    {
        using var log = new CapturedLog();
        Assert.Equal(key, new Dictionary<string, float> { ["a"] = 2, ["b"] = 3 }.GetAtWeight(draw));
        Assert.Equal(draw > 5 ? 1 : 0, log.Lines.Count);
    }

    [Fact]
    public void Intervals_include_both_ends()
    {
        var interval = new IntInterval(3, 5);
        var seen = Enumerable.Range(0, 500).Select(_ => interval.GetRandom()).ToHashSet();
        Assert.Equal([3, 4, 5], seen.Order());
        Assert.Equal(5, new IntInterval(7, 2).Length);
    }

    [Fact]
    public void A_shuffle_keeps_every_element()
    {
        var list = Enumerable.Range(0, 50).ToList();
        // The fixed seed keeps the result the same on each run.
        list.Shuffle(new Random(1));
        Assert.NotEqual(Enumerable.Range(0, 50), list);
        Assert.Equal(Enumerable.Range(0, 50), list.Order());
    }

    [Fact]
    public void A_randomized_value_stays_within_the_given_share_of_itself()
    {
        // A quarter of 10 is 2.5, and the whole numbers between 7.5 and 12.5 are 8 to 12.
        var seen = Enumerable.Range(0, 2000).Select(_ => 10.Randomize(0.25f)).ToHashSet();
        Assert.Equal([8, 9, 10, 11, 12], seen.Order());
        Assert.False(RandomUtils.TryChance(0));
        Assert.True(RandomUtils.TryChance(101));
    }
}
