using System.Globalization;
using Kesh.Client.Battle.Match.Players;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// The master of a battle loses power while it deals a round's cards, so that only some players get them. The others
/// must still see the same battle, in which nobody has additional cards.
/// </summary>
public sealed class LostDealerTests
{
    /// <summary>Time after which a game that has lost power starts again, in seconds.</summary>
    private const double OffSeconds = 30;

    /// <summary>Time in which the last messages of such a game leave it, in seconds.</summary>
    private const double SentSeconds = 0.1;

    [Fact]
    public void Players_see_the_same_fight_if_two_masters_in_a_row_lose_power_while_they_deal()
    {
        using var games = new SeveralGames(4, seed: 1);
        Array.ForEach(games.Players, static player => player.Thread.Run(() => player.Game.Do("hurry")));
        var fault = FindFault(games, round: 0, hands: 1, masters: 2, isWhole: false);
        Assert.True(fault == null, fault);
    }

    /// <summary>The master deals its own cards first, so its bot already has them.</summary>
    [Fact]
    public void The_bot_of_a_master_that_loses_power_between_the_hands_of_a_duel_gets_no_additional_cards()
    {
        using var games = new SeveralGames(2, seed: 1);
        Array.ForEach(games.Players, static player => player.Thread.Run(() => player.Game.Do("hurry")));
        var fault = FindFault(games, round: 1, hands: 1, masters: 1, isWhole: false);
        Assert.True(fault == null, fault);
    }

    [Theory(Explicit = true)]
    [InlineData(2)]
    [InlineData(4)]
    public void Players_see_the_same_battle_whenever_masters_lose_power_while_they_deal(int people)
    {
        var random = new Random(Trial.Seed);
        using var games = new SeveralGames(people, Trial.Seed);
        var failures = new List<string>();
        for (var battle = 0; battle < Trial.Battles * 6; battle++)
        {
            var (round, hands, masters) = (battle / 3 % 2, 1 + (battle % (people - 1)), 1 + random.Next(people / 2));
            Array.ForEach(games.Players, player => player.Line.Delay = 0.02 + (random.NextDouble() * 0.5));
            var fault = FindFault(games, round, hands, masters);
            Console.Error.WriteLine($"{battle}: {masters} masters after {hands} hands in round {round}{fault?[..fault.IndexOf('\n')]}");
            if (fault != null)
            {
                failures.Add($"{battle}: {masters} masters after {hands} hands in round {round}{fault}");
            }
        }

        Trial.AssertNone(failures);
    }

    /// <summary>Plays a battle. Returns what is wrong, or null if the players who stayed saw the same fights.</summary>
    /// <param name="round">Index of the round in which the masters lose power.</param>
    /// <param name="hands">Number of hands that each of these masters still deals.</param>
    /// <param name="masters">Number of masters that lose power, one after the other.</param>
    /// <param name="isWhole">Whether to finish the battle. Otherwise, it ends with the fight of this round.</param>
    private static string? FindFault(SeveralGames games, int round, int hands, int masters, bool isWhole = true)
    {
        var off = new Dictionary<string, double>();
        Array.ForEach(games.Players, player => player.Thread.Run(() => player.Game.Do($"lose power in round {round} after {hands} hands")));
        var isDuel = games.Players.Length == 2;
        var (end, ends) = isWhole ? ("result", 1) : ("fight", round + 1);
        Func<bool>? isEnough = isWhole ? null : () => off.Count == masters && GetOthers().All(player => HasEnd(player.Game.Told));
        var told = games.Fight(isDuel ? "duel" : "coop", Meddle, isEnough);
        List<string[]> others = [.. told.Where((_, i) => !off.ContainsKey(games.Players[i].Name))];
        var strange = Trial.GetStrange(others, "bot for");
        var fault = off.Count == 0 ? "no master has lost power"
            : !others.TrueForAll(HasEnd) ? $"no {end}"
            : !Trial.SawTheSame(others) ? "not the same"
            : strange.Length > 0 ? "strange"
            : GetMostCards(others[0]).Index().Any(fight => fight.Item > (fight.Index + 1) * (isDuel ? 3 : 2)) ? "too many cards"
            : null;
        return fault == null ? null : $": {fault}{Trial.Indent(strange)}\n{Trial.Describe(others)}";

        bool HasEnd(IEnumerable<string> lines) => lines.Count(line => line.StartsWith(end, StringComparison.Ordinal)) >= ends;

        IEnumerable<SeveralGames.Seat> GetOthers() => games.Players.Where(player => !off.ContainsKey(player.Name));

        void Meddle(double seconds)
        {
            foreach (var player in games.Players)
            {
                if (!off.ContainsKey(player.Name) && player.Game.Told[^1] == "power is lost")
                {
                    off[player.Name] = seconds;
                    if (off.Count == masters)
                    {
                        // The remaining players keep their power.
                        foreach (var other in GetOthers())
                        {
                            other.Thread.Run(() => other.Game.Do("lose power in round 99 after 0 hands"));
                        }
                    }
                }

                // What the game has already sent still reaches the room.
                player.IsAsleep = off.TryGetValue(player.Name, out var since) && seconds < since + OffSeconds;
                player.Line.IsCut = player.IsAsleep && seconds > since + SentSeconds;
            }
        }
    }

    /// <summary>Returns the largest number of units that a player has in each fight.</summary>
    private static IEnumerable<int> GetMostCards(string[] told) =>
        from line in told
        where line.StartsWith("fight ", StringComparison.Ordinal)
        select line.Split(' ').Skip(1).CountBy(static unit => int.Parse(unit[..unit.IndexOf(':')], CultureInfo.InvariantCulture) / Player.MaxUniqIndex)
            .Max(static player => player.Value);
}
