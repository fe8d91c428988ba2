/*
 * Lets several crowds of simulated players shop, each with its own seed, adds up their books for
 * each command and prints one line per command, followed by the number of faults and the first ten
 * of them.
 */
using Kesh.Server;

namespace Kesh.Benchmarks.Balance;

/// <summary>
/// Shows what a thousand players buy in a week, and whether any of them paid something other than the price.
/// </summary>
internal static class ShopMeasures
{
    private const int Crowds = 4;
    private const int Players = 250;
    private const int Days = 7;

    public static void Run()
    {
        var storage = BalanceContent.Load().Storage;
        // The list is needed because a lazy query would create new, unplayed crowds each time it
        // is read below.
        var crowds = Enumerable.Range(1, Crowds).Select(seed => new Shoppers(storage, seed)).ToList();
        crowds.ForEach(static crowd => crowd.Play(Players, Days));
        Console.WriteLine($"{"command",-22}{"asked",9}{"refused",9}{"gems",10}{"gold",10}{"keys",10}{"cards got",11}");
        foreach (var lines in crowds.SelectMany(static crowd => crowd.Book).GroupBy(static entry => entry.Key, static entry => entry.Value))
        {
            // A command for which nobody paid with this code counts as 0.
            long Paid(int code) => lines.Sum(line => line.Paid.GetValueOrDefault(code));
            Console.WriteLine(
                $"{lines.Key,-22}{lines.Sum(static line => line.Asked),9}{lines.Sum(static line => line.Refused),9}{Paid(1),10}{Paid(2),10}{Paid(4),10}"
                + $"{lines.Sum(static line => line.Cards),11}");
        }

        var faults = crowds.SelectMany(static crowd => crowd.Faults).ToList();
        Console.WriteLine($"{Crowds * Players} players; balances below zero, rewards without a price and wrong sums: {faults.Count}");
        faults.Take(10).ToList().ForEach(Console.WriteLine);
    }
}
