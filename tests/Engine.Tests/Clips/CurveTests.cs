/*
 * Checks the text form of curves, in which each key is a time and its values, optionally followed
 * by the ease towards the next key. The tests parse a curve, read it before, between and after its
 * keys, and make sure that an ease without a following key is an error.
 */
using System.Numerics;
using Kesh.Engine.Clips;

namespace Kesh.Engine.Tests.Clips;

public class CurveTests
{
    [Theory]
    [InlineData(-1, 2)]
    [InlineData(0.25, 3)]
    [InlineData(0.5, 4)]
    [InlineData(0.9, 4)]
    [InlineData(1, 10)]
    [InlineData(9, 10)]
    public void A_curve_keeps_its_end_values_and_follows_its_eases_between_keys(float time, float expected)
    {
        // At 0.25 the linear part is halfway from 2 to 4, which gives 3. At 0.9 the step still
        // holds 4, and 10 comes only with its key at 1.
        Assert.Equal(expected, Curve.Parse("0:2~linear 0.5:4~step 1:10").At(time), 4);
    }

    [Fact]
    public void Curves_ease_in_and_out_by_default_and_may_have_several_numbers_per_key()
    {
        var curve = Curve.Parse("0:0,5 1:10,5 2:7", width: 2);

        Assert.Equal(2f, curve.Length);
        // A linear change would have reached 1 here, so a value below 0.5 shows the slow start.
        Assert.True(curve.At2(0.1f).X < 0.5f);
        Assert.Equal(new Vector2(5, 5), curve.At2(0.5f));
        // The last key has one number for a width of 2, and it counts for both.
        Assert.Equal(new Vector2(7, 7), curve.At2(2f));
        Assert.Equal(0f, Curve.Parse("").Length);
    }

    /// <summary>
    /// Authors who think that an ease belongs to the change before its key write it one key too late.
    /// </summary>
    [Theory]
    [InlineData("0:1 0.4:0~out")]
    [InlineData("0:1~in")]
    public void An_ease_after_the_last_key_is_reported(string keys)
    {
        var error = Assert.Throws<FormatException>(() => Curve.Parse(keys));
        Assert.Contains("until the next one", error.Message);
    }
}
