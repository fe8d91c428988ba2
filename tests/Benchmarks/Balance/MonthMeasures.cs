using Kesh.Server.Month;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// What a month of the game is like: players of several kinds begin anew and play each evening, with real matches and at a real
/// server. The tables tell how far they come, what pays and what costs, and how long nothing new happens.
/// </summary>
internal static class MonthMeasures
{
    private const int Days = 30;

    private static readonly Habits[] Players =
    [
        new("a beginner, 15 minutes a day", 15),
        new("a regular, an hour a day", 60),
        new("a frugal one, 10 minutes, no videos", 10) { WatchesVideos = false, Fights = ["duel"] },
        new("one who buys the pass, an hour a day", 60) { BuysPass = true },
        new("one who does only what pays best, an hour a day", 60) { Fights = [] },
    ];

    public static void Run()
    {
        var players = new MonthPlayer[Players.Length];
        Parallel.For(0, Players.Length, i =>
        {
            var (storage, content) = BalanceContent.Load();
            players[i] = new MonthPlayer(storage, Players[i], new PlayedMatches(storage, content, i + 1), i + 1);
            for (var day = 0; day < Days; day++)
            {
                players[i].PlayDay();
            }
        });
        foreach (var player in players)
        {
            Print(player);
            player.Dispose();
        }
    }

    private static void Print(MonthPlayer player)
    {
        var diary = player.Diary;
        Console.WriteLine($"\n{player.Habits.Name}");
        Console.WriteLine("  first hour: " + string.Join(", ", diary.News.TakeWhile(static news => news.Minute < 60).Select(static news => $"{news.Minute:0} {news.What}")));
        Console.WriteLine(
            $"  {"day",3}{"league",7}{"rating",7}{"cards",6}{"levels",7}{"duels",6}{"won",6}{"gold",7}{"in",7}{"out",7}{"gems",6}{"in",5}{"out",5}"
            + $"{"taken",6}{"learned",8}{"new",4}{"dull min",9}{"lacks",7}");
        for (var i = 0; i < diary.Days.Count; i++)
        {
            var day = diary.Days[i];
            Console.WriteLine(
                $"  {i + 1,3}{day.League,7}{day.Rating,7}{day.Cards,6}{day.Levels,7}{day.Duels,6}{(double)day.WonDuels / Math.Max(1, day.Duels),6:P0}"
                + $"{day.Gold,7}{day.GoldIn,7}{day.GoldOut,7}{day.Gems,6}{day.GemsIn,5}{day.GemsOut,5}{day.Rewards,6}{day.Upgrades,8}{day.News,4}{day.Dull,9:0.0}"
                + $"{(day.Lacks < 0 ? "cards" : $"{day.Lacks}"),7}");
        }

        Console.WriteLine($"  {"from or for",-18}{"times",6}{"minutes",8}{"gold",8}{"gems",7}{"cards",8}{"worth",8}{"a minute",9}");
        foreach (var (source, flow) in diary.Flows)
        {
            Console.WriteLine(
                $"  {source,-18}{flow.Times,6}{flow.Seconds / 60,8:0}{flow.Gold,8}{flow.Gems,7}{flow.Cards,8}{flow.Worth,8:0}{(flow.Seconds > 0 ? $"{flow.Worth / flow.Seconds * 60:0}" : "-"),9}");
        }

        var fights = diary.Worth(Diary.Fights);
        Console.WriteLine(
            $"  a minute with keys and maps: {string.Join(", ", Diary.Fights.Select(fight => $"{fight} {diary.PerMinute(fight):0}"))}; "
            + $"quests, events and pass pay {diary.Worth("quests", "events", "pass") / fights:0.0} times what fights themselves do");
    }
}
