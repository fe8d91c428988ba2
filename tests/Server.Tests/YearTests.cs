using Kesh.Server.Accounts;
using Kesh.Server.Month;

namespace Kesh.Server;

/// <summary>
/// Tests what players find who have upgraded all of their cards. The benchmark <c>year</c> simulates this for more than
/// a year, and for players with other habits.
/// </summary>
public sealed class YearTests
{
    [Fact]
    public void Players_with_complete_cards_find_nothing_impossible_useless_or_lost()
    {
        var storage = ServerContent.Load(Path.Combine(AppContext.BaseDirectory, "content"));
        var habits = new Habits("finished", 15) { HasCompleteCards = true, PicksAskedCards = true };
        using var player = new MonthPlayer(storage, habits, new DrawnMatches(1, chance: 1), 1);
        var watch = new YearWatch(storage, player, patience: 7);
        for (var day = 0; day < 21; day++)
        {
            watch.PlayEvening();
        }

        Assert.Empty(watch.ImpossibleTasks);
        Assert.Empty(watch.UselessOffers);
        Assert.Empty(watch.LostRewards);
    }
}
