namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Plays battles that load slowly for one player. Soon after the start, a player's line may be cut, or their game may
/// stand still or be closed. The players who remain must get a battle, come home, and be able to play the next one.
/// </summary>
/// <remarks><see cref="Trial"/> describes the environment variables.</remarks>
public sealed class TroubledBeginningTrial
{
    /// <summary>Maximum additional loading time of the slowest game, in seconds.</summary>
    private const double LongestLoading = 20;

    private static readonly string[] Troubles = Trial.ChooseTroubles("none", "cut", "sleep", "close");

    [Theory(Explicit = true)]
    [InlineData("duel", 2)]
    [InlineData("coop", 4)]
    public void Players_who_stay_get_their_battle_whatever_happens_while_it_loads(string mode, int people)
    {
        var random = new Random(Trial.Seed);
        using var games = new SeveralGames(people, Trial.Seed);
        var failures = new List<string>();
        for (var battle = 0; battle < Trial.Battles * Troubles.Length; battle++)
        {
            var trouble = Troubles[battle % Troubles.Length];
            var (slow, who) = (random.Next(people), random.Next(people));
            var (loading, at) = (random.NextDouble() * LongestLoading, random.NextDouble() * LongestLoading);
            var before = Array.ConvertAll(games.Players, static player => player.Game.Told.Count);
            var begins = new double[people];
            foreach (var (i, player) in games.Players.Index())
            {
                player.Line.Delay = random.Next(20, 220);
                player.Do(FormattableString.Invariant($"load for {(i == slow ? loading : 0):F3}"));
                player.Do(mode);
            }

            games.Until(() => games.Players.All(static player => player.Game.IsAmongOthers), "the room");
            var begin = games.Now;
            games.Until(
                () =>
                {
                    Trouble(games.Players[who], trouble, games.Now - begin - at);
                    for (var i = 0; i < people; i++)
                    {
                        begins[i] = begins[i] == 0 && GetTold(i).Contains("round 0") ? games.Now - begin : begins[i];
                    }

                    return games.Now - begin > at + 45
                        && games.Players.Index().All(player => player.Item.Game.IsHome && (HasClosed(player.Index) || HasResult(player.Index)));
                },
                $"the way home ({battle}: {slow} loads for {loading:F0} s, {who} {trouble} at {at:F0} s)");

            List<string[]> others = [.. Enumerable.Range(0, people).Where(i => !HasClosed(i)).Select(GetTold)];
            var isAlone = trouble == "close" && others.Exists(static lines => Trial.Has(lines, "alone"));
            var strange = Trial.GetStrange(others, trouble == "close" ? ["bot for", "notice", "alone"] : []);
            var isSame = isAlone || Trial.SawTheSame(others);
            Console.Error.WriteLine(
                $"{mode} {battle}: {slow} loads for {loading:F0} s, {who} {trouble} at {at:F0} s; first round after {string.Join(
                    " ", begins.Select(static seconds => $"{seconds:F0}"))} s"
                + $"{(isAlone ? ", alone" : "")}{(isSame ? "" : ", NOT THE SAME")}{Trial.Indent(strange)}");
            if (!isSame || strange.Length > 0)
            {
                failures.Add($"{battle}: {trouble} at {at:F0} s\n{Trial.Describe(others)}");
            }

            string[] GetTold(int i) => [.. games.Players[i].Game.Told.Skip(before[i])];

            bool HasClosed(int i) => trouble == "close" && i == who;

            bool HasResult(int i) => GetTold(i) is [.., "at home"] told && Trial.Has(told, "result");
        }

        Trial.AssertNone(failures);
    }

    private static void Trouble(SeveralGames.Seat who, string trouble, double seconds)
    {
        if (trouble != "close")
        {
            Trial.Trouble(who, trouble, seconds);
            return;
        }

        // The test doesn't start a new game for this player. The same game continues later and finds that it is no
        // longer in a room.
        if (seconds is > 0 and < 1 && !who.IsAsleep)
        {
            who.Close();
        }

        who.IsAsleep = seconds is > 0 and < 40;
    }
}
