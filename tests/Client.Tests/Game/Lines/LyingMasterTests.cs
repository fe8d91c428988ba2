namespace Kesh.Client.Tests.Game.Lines;

/// <summary>
/// Plays duels in which the master's game lies. The other player's game must not believe anything impossible.
/// </summary>
public sealed class LyingMasterTests : IDisposable
{
    private readonly SeveralGames _games = new(2, 3, ("winRoundsCount", 2), ("maxRoundsCount", 3));

    public void Dispose() => _games.Dispose();

    [Fact]
    public void A_lying_master_can_neither_end_nor_stop_a_duel_nor_fight_with_impossible_units()
    {
        var faults = new List<string>();
        foreach (var lie in (string[])
            [
                "wins at once", "fields giants", "deals itself too many cards", "never ends a preparation",
                "never ends a fight", "stops a preparation and leaves", "stops a fight and leaves"
            ])
        {
            _games.DoAll($"lie: {lie}");
            var told = _games.Fight("duel");

            // Either player may be the master. So the liar is the one whose game has reported the lie.
            var (liar, honest) = told[0].Contains($"lied: {lie}") ? (told[0], told[1]) : (told[1], told[0]);
            var fault = liar.Contains($"lied: {lie}") ? FindFault(lie, honest) : "no player has lied";
            if (fault != null)
            {
                faults.Add($"{lie}: {fault}\n{string.Join('\n', honest)}");
            }
        }

        Assert.True(faults.Count == 0, string.Join("\n\n", faults));
    }

    /// <summary>Number of units in the first fight: the cards of both players, and the mobs on both halves.</summary>
    private int UnitsOfFirstFight
    {
        get
        {
            var (first, mobs) = (_games.Content.SortedLeagues[0].Rounds[0], _games.Content.SortedLeagues[0].SpecialCellsOptions);
            return 2 * (first.StartSummons + (mobs.KindCount * mobs.SpawnCount));
        }
    }

    private string? FindFault(string lie, string[] honest)
    {
        var fights = Array.FindAll(honest, static line => line.StartsWith("fight", StringComparison.Ordinal));
        return fights.Length < 2 ? $"the battle was over after {fights.Length} fights"
            : fights[0].Count(static letter => letter == ':') > UnitsOfFirstFight ? "the player fought against more cards than there can be"
            : fights.Any(static fight => fight.Contains(":30@", StringComparison.Ordinal)) ? "the player fought against giants"
            : (lie.StartsWith("never", StringComparison.Ordinal) || lie.StartsWith("stops", StringComparison.Ordinal))
                && !Trial.Has(honest, "bot for") ? "the battle didn't continue without the liar"
            : null;
    }
}
