/*
 * Reads each film in a folder, tests it against rules that hold only for films, and then passes
 * its round to the card checks of the tutorial, with the grid of a duel. The private method finds
 * faults lazily, while the public one turns them into problems. A film that can't be parsed gives
 * one problem, and the next is still read.
 */
using System.Text.Json;
using Kesh.Content.Compiler.Rules;
using Kesh.Content.Facts;

namespace Kesh.Content.Compiler;

/// <summary>
/// Checks the films, which are the short fights in the cards' windows. They aren't compiled: the game reads the files
/// in assets/films directly.
/// </summary>
public static class FilmFiles
{
    public static void Check(string folder, BattleSettings settings, Storage storage, Problems problems)
    {
        foreach (var path in FactFiles.In(folder))
        {
            try
            {
                foreach (var fault in Check(FilmConf.Read(File.ReadAllText(path)), settings.GetFightModeInfo(FightMode.Duel), storage))
                {
                    problems.Add(new Problem(path, 1, 1, fault));
                }
            }
            catch (JsonException error)
            {
                problems.Add(FactFiles.ToProblem(path, error));
            }
        }
    }

    private static IEnumerable<string> Check(FilmConf film, FightModeInfo grid, Storage storage)
    {
        // The end must lie after the start: 2 to 5 passes, 3 to 3 doesn't. A fault doesn't end the
        // method, so one run reports the others too.
        if (!(film.From >= 0 && film.To > film.From))
        {
            yield return $"It must show some seconds of the fight: not those from {film.From} to {film.To}";
        }

        var round = film.Round;
        if (round.TeammateSummonSequence.Count + round.SecondEnemySummonSequence.Count > 0)
        {
            yield return "A film shows two squads: there is nobody else's";
        }

        if (round.PlayerSummonSequence.Count == 0)
        {
            yield return "Somebody must show what he can do";
        }

        foreach (var squad in new[] { round.PlayerSummonSequence, round.EnemySummonSequence })
        {
            // Three cards of which two share a cell give 2 distinct cells, and 2 < 3 is a fault.
            // Each squad is compared only with itself.
            if (squad.Exists(static card => card.Cell == null) || squad.DistinctBy(static card => card.Cell).Count() < squad.Count)
            {
                yield return "Every card of a film needs a cell of its own";
            }

            if (squad.Exists(static card => card.IsOpponentField))
            {
                yield return "A film knows by the squad on whose half a card stands: leave \"isOpponentField\" out";
            }
        }

        foreach (var fault in TutorialRules.CheckCards([round], grid, storage))
        {
            yield return fault;
        }
    }
}
