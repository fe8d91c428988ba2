using System.Globalization;
using Kesh.Client.Battle.Match.Players;

namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// The master of a battle loses power while it deals cards or tells the players something, so that only some of them
/// get it. The others must still see the same battle, in which nobody has additional cards.
/// </summary>
public sealed class LostDealerTests
{
    /// <summary>Time after which a game that has lost power starts again, in seconds.</summary>
    private const double OffSeconds = 30;

    /// <summary>Time in which the last messages of such a game leave it, in seconds.</summary>
    private const double SentSeconds = 0.1;

    private static readonly string[] Announcements = ["hands", "hands", "results", "starts", "ends"];

    [Fact]
    public void Players_see_the_same_fight_if_two_masters_in_a_row_lose_power_while_they_deal() =>
        CheckHasty(people: 4, fights: 1, "in round 0 after 1 hands", "in round 0 after 1 hands");

    [Fact]
    public void Players_see_the_same_fights_if_masters_lose_power_while_they_start_the_battle_and_end_a_round() =>
        CheckHasty(people: 4, fights: 2, "in round 0 after 2 starts", "in round 0 after 2 results");

    /// <summary>The master deals its own cards first, so its bot already has them.</summary>
    [Fact]
    public void The_bot_of_a_master_that_loses_power_between_the_hands_of_a_duel_gets_no_additional_cards() =>
        CheckHasty(people: 2, fights: 2, "in round 1 after 1 hands");

    [Theory(Explicit = true)]
    [InlineData(2)]
    [InlineData(4)]
    public void Players_see_the_same_battle_whenever_masters_lose_power_while_they_tell_something(int people)
    {
        var random = new Random(Trial.Seed);
        using var games = new SeveralGames(people, Trial.Seed);
        var failures = new List<string>();
        for (var battle = 0; battle < Trial.Battles * 6; battle++)
        {
            string[] losses = [.. Enumerable.Range(0, 1 + random.Next(people / 2)).Select(_ => ChooseLoss(battle))];
            Array.ForEach(games.Players, player => player.Line.Delay = random.Next(20, 520));
            var fault = FindFault(games, fights: 0, losses);
            var trouble = $"{battle}: power is lost {string.Join(", then ", losses)}";
            Console.Error.WriteLine($"{trouble}{fault?[..fault.IndexOf('\n')]}");
            if (fault != null)
            {
                failures.Add(trouble + fault);
            }
        }

        Trial.AssertNone(failures);

        string ChooseLoss(int battle)
        {
            var what = Announcements[random.Next(Announcements.Length)];
            return $"in round {(what is "hands" or "results" ? battle % 2 : 0)} after {1 + random.Next(people - 1)} {what}";
        }
    }

    private static void CheckHasty(int people, int fights, params string[] losses)
    {
        using var games = new SeveralGames(people, seed: 1);
        games.DoAll("hurry");
        var fault = FindFault(games, fights, losses);
        Assert.True(fault == null, fault);
    }

    /// <summary>Plays a battle. Returns what is wrong, or null if the players who stayed saw the same fights.</summary>
    /// <param name="fights">Number of fights after which the battle ends; 0 to finish it.</param>
    /// <param name="losses">When masters lose power, one after the other.</param>
    private static string? FindFault(SeveralGames games, int fights, params string[] losses)
    {
        var off = new Dictionary<string, double>();
        PlanLoss();
        var isDuel = games.Players.Length == 2;
        var (end, ends) = fights == 0 ? ("result", 1) : ("fight", fights);
        Func<bool>? isEnough = fights == 0 ? null : () => off.Count == losses.Length && GetOthers().All(player => HasEnd(player.Game.Told));
        var told = games.Fight(isDuel ? "duel" : "coop", Meddle, isEnough);
        List<string[]> others = [.. told.Where((_, i) => !off.ContainsKey(games.Players[i].Name))];
        var strange = Trial.GetStrange(others, "bot for", "notice");
        var fault = off.Count == 0 ? "no master has lost power"
            : !others.TrueForAll(HasEnd) ? $"no {end}"
            : !Trial.SawTheSame(others) ? "not the same"
            : strange.Length > 0 ? "strange"
            : GetMostCards(others[0]).Index().Any(fight => fight.Item > CountDealt(fight.Index)) ? "too many cards"
            : null;
        return fault == null ? null : $": {fault}{Trial.Indent(strange)}\n{Trial.Describe(others)}";

        bool HasEnd(IEnumerable<string> lines) => lines.Count(line => line.StartsWith(end, StringComparison.Ordinal)) >= ends;

        // The most cards that a player can have got before a fight.
        int CountDealt(int fight)
        {
            var rounds = isDuel
                ? games.Content.SortedLeagues[0].Rounds.ConvertAll(static round => (round.StartSummons, round.WinSummons, round.DefeatSummons))
                : games.Content.GameSettings.TeamModeRounds.ConvertAll(static round => (round.StartSummons, round.WinSummons, round.DefeatSummons));
            return rounds.Take(fight + 1).Sum(static round => round.StartSummons)
                + rounds.Take(fight).Sum(static round => int.Max(round.WinSummons, round.DefeatSummons));
        }

        IEnumerable<SeveralGames.Seat> GetOthers() => games.Players.Where(player => !off.ContainsKey(player.Name));

        // When the plan contains no further loss, the remaining players play to the end.
        void PlanLoss()
        {
            var loss = losses.ElementAtOrDefault(off.Count) ?? "in round 99 after 0 hands";
            foreach (var player in GetOthers())
            {
                player.Do($"lose power {loss}");
            }
        }

        void Meddle(double seconds)
        {
            foreach (var player in games.Players)
            {
                if (!off.ContainsKey(player.Name) && player.Game.Told[^1] == "power is lost")
                {
                    off[player.Name] = seconds;
                    PlanLoss();
                }

                // What the game has already sent still reaches the room.
                player.IsAsleep = off.TryGetValue(player.Name, out var since) && seconds < since + OffSeconds;
                player.Line.IsCut = player.IsAsleep && seconds > since + SentSeconds;
            }
        }
    }

    /// <summary>
    /// Returns the largest number of units that a player has in each fight. Mobs have ids below those of all players.
    /// </summary>
    private static IEnumerable<int> GetMostCards(string[] told) =>
        from line in told
        where line.StartsWith("fight ", StringComparison.Ordinal)
        select line.Split(' ').Skip(1).CountBy(static unit => int.Parse(unit[..unit.IndexOf(':')], CultureInfo.InvariantCulture) / Player.MaxUniqIndex)
            .Where(static player => player.Key > 0).Max(static player => player.Value);
}
