namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Plays battles in which something goes wrong for one player, or for all. The players who remain must finish the
/// battle together, and everybody must come home.
/// </summary>
/// <remarks>
/// Kinds of trouble: a line or all lines are cut for eight seconds, a game stands still for six or 45 seconds, or a
/// player gives up, leaves or loses power. In half of the co-op battles, partners also compete for a cell.
/// <see cref="Trial"/> describes the environment variables.
/// </remarks>
public sealed class TroubledBattleTrial
{
    private static readonly string[] Troubles = Trial.ChooseTroubles("cut", "cut all", "sleep", "sleep long", "give up", "leave", "die");

    [Theory(Explicit = true)]
    [InlineData("duel", 2)]
    [InlineData("coop", 4)]
    public void Players_who_stay_finish_the_battle_together_whatever_happens_to_another(string mode, int people)
    {
        var random = new Random(Trial.Seed);
        using var games = new SeveralGames(people, Trial.Seed);
        var failures = new List<string>();
        for (var battle = 0; battle < Trial.Battles * Troubles.Length; battle++)
        {
            var trouble = Troubles[battle % Troubles.Length];
            var (at, who) = (random.NextDouble() * 150, games.Players[random.Next(people)]);
            Array.ForEach(games.Players, player => player.Line.Delay = random.Next(20, 220));
            if (mode == "coop" && random.Next(2) == 0)
            {
                games.DoAll("compete for a cell");
            }

            var told = games.Fight(mode, seconds =>
            {
                if (trouble == "cut all")
                {
                    Array.ForEach(games.Players, player => Trouble(player, "cut", seconds - at));
                }
                else
                {
                    Trouble(who, trouble, seconds - at);
                }
            });
            Array.ForEach(games.Players, static player => (player.IsAsleep, player.Line.IsCut) = (false, false));
            var isLeft = trouble is "give up" or "leave" or "die";
            List<string[]> others = [.. told.Where((_, i) => !isLeft || games.Players[i] != who)];
            var strange = Trial.GetStrange(others, isLeft ? ["bot for", "notice"] : []);
            var isSame = Trial.SawTheSame(others);
            var hasResult = others.TrueForAll(static lines => Trial.Has(lines, "result"));
            Console.Error.WriteLine($"{mode} {battle}: {who.Name} {trouble} at {at:F0} s{(isSame ? "" : ", NOT THE SAME")}{(hasResult
                ? "" : ", NO RESULT")}{Trial.Indent(strange)}");
            if (!isSame || !hasResult || strange.Length > 0)
            {
                failures.Add($"{battle}: {who.Name} {trouble} at {at:F0} s\n{Trial.Describe(told)}");
            }
        }

        Trial.AssertNone(failures);
    }

    private static void Trouble(SeveralGames.Seat who, string trouble, double seconds)
    {
        switch (trouble)
        {
            case "cut" or "sleep":
                Trial.Trouble(who, trouble, seconds);
                break;
            case "sleep long":
                // Only a game that isn't the master stands still for so long. The other players would give up on a
                // master.
                who.IsAsleep = seconds is > 0 and < 45 && (who.IsAsleep || !who.Game.IsMaster);
                break;
            case "die":
                who.IsAsleep = who.Line.IsCut = seconds is > 0 and < 30;
                break;
            case not null when seconds > 0 && seconds <= SeveralGames.FrameSeconds && who.Game.Told[^1] != "at home":
                who.Do(trouble);
                break;
        }
    }
}
