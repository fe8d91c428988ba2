/*
 * Checks how a MoneyWrapper counts up while the icons of a reward land, and how it catches up with
 * its source afterwards. The tests change _gold, announce icons with Start and let Land deliver
 * them one by one.
 */
using Kesh.Client.Meta.Home.Counters;
using Kesh.Client.User.Rewards;
using R3;

namespace Kesh.Client.Tests.Meta.Home;

public sealed class MoneyWrapperTests
{
    private readonly ReactiveProperty<int> _gold = new(100);

    [Fact]
    public void A_counter_rises_with_each_icon_and_then_shows_the_latest_value()
    {
        using var wrapper = new Wrapper(_gold);
        _gold.Value = 110;
        wrapper.Start(4, 100, 110);
        Assert.Equal(100, wrapper.Value.CurrentValue);
        _gold.Value = 125;
        // Each icon adds the rest divided by the icons left, rounded down: 10/4 = 2, 8/3 = 2, 6/2
        // = 3. The last one shows the source's 125 instead of 110.
        Assert.Equal([102, 104, 107, 125], Land(wrapper, 4));
        _gold.Value = 7;
        Assert.Equal(7, wrapper.Value.CurrentValue);
    }

    [Fact]
    public void Rewards_that_fly_at_the_same_time_share_a_counter()
    {
        using var wrapper = new Wrapper(_gold);
        wrapper.Start(4, 100, 110);
        Land(wrapper, 2);
        _gold.Value = 130;
        wrapper.Start(4, 110, 130);
        // Two icons have brought 4 of 10. The remaining 6 and the new 20 are shared by six icons,
        // so the next step is 26/6 = 4, from 104 to 108.
        Assert.Equal([108, 112, 116, 120, 125, 130], Land(wrapper, 6));
    }

    /// <summary>An upgrade gives experience at once, but its icons fly a little later.</summary>
    [Fact]
    public void A_held_counter_waits_for_the_icons_of_its_reward()
    {
        using var wrapper = new Wrapper(_gold);
        var hold = wrapper.Hold();
        _gold.Value = 104;
        Assert.Equal(100, wrapper.Value.CurrentValue);
        wrapper.Start(2, 100, 104);
        hold.Dispose();
        Assert.Equal(100, wrapper.Value.CurrentValue);
        Assert.Equal([102, 104], Land(wrapper, 2));

        // Without icons in flight, the end of the hold shows the new value at once.
        hold = wrapper.Hold();
        _gold.Value = 108;
        hold.Dispose();
        Assert.Equal(108, wrapper.Value.CurrentValue);
    }

    private static int[] Land(Wrapper wrapper, int icons) => [.. Enumerable.Range(0, icons).Select(_ =>
    {
        wrapper.HitOutcome();
        wrapper.HitIncome();
        return wrapper.Value.CurrentValue;
    })];

    private sealed class Wrapper(ReadOnlyReactiveProperty<int> source) : MoneyWrapper(source)
    {
        public override CurrencyType Currency => CurrencyType.Gold;
    }
}
