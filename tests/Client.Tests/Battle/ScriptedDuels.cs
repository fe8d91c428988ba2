/*
 * Simulates whole tutorial duels to count how many the player wins. CountWon plays one duel for
 * each seed, and IsWon goes through its rounds, adds the scripted cards of both sides and runs a
 * new FightSim for each round. The seed decides both the player's cells and the fights, so a
 * result can be repeated.
 */
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Simulation;
using Kesh.Simulation.Definitions;
using Kesh.Simulation.Field;
using Kesh.Simulation.Modes;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Tests.Battle;

/// <summary>Plays the tutorial's duels without a window. The player's cards are placed on random free cells.</summary>
internal sealed class ScriptedDuels(Storage storage, FightContent content, DB facts)
{
    public IEnumerable<TutorialPhaseConf> Phases =>
        facts.GetAll<TutorialPhaseConf>().Where(static phase => phase is { PhaseType: PhaseType.Fight, FightMode: FightMode.Duel });

    /// <summary>
    /// Returns the number of duels in which the player wins every round. The tutorial's dialogs assume that the player
    /// wins.
    /// </summary>
    public int CountWon(TutorialPhaseConf phase, int duels) => Enumerable.Range(1, duels).AsParallel().Count(seed => IsWon(phase, seed));

    /// <summary>
    /// CountWon runs this on several threads, so the random numbers, lists and fights are local,
    /// and the shared storage, content and facts are only read.
    /// </summary>
    private bool IsWon(TutorialPhaseConf phase, int seed)
    {
        var grid = facts.GetFirst<BattleSettings>().GetFightModeInfo(phase.FightMode);
        var field = new FieldGeometry(grid.Rows, grid.Cols, grid.FieldScale);
        var rules = FightRules.Create(phase.FightMode, storage, new FightRulesConf { League = storage.SortedLeagues[0], Tutorial = phase });
        var random = new FightRandom(seed);
        // Cells are numbered row by row through the player's half. With 5 columns, cell 7 is row
        // 1, column 2.
        var free = Enumerable.Range(0, grid.Rows / 2 * grid.Cols).ToList();
        // Both lists outlive the round, so units placed earlier fight again in later rounds.
        var (own, enemies) = (new List<PlacedUnit>(), new List<PlacedUnit>());
        for (var round = 0; round < rules.MaxRoundsCount; round++)
        {
            foreach (var card in phase.GetSummonSequence(isBlue: true, 0, round))
            {
                var cell = random.Pick(free);
                free.Remove(cell);
                own.Add(new PlacedUnit(own.Count + 1, card.CardId, new Coords(cell / grid.Cols, cell % grid.Cols)) { LevelIndex = card.LevelIndex });
            }

            foreach (var card in phase.GetSummonSequence(isBlue: false, 0, round))
            {
                // The opponent's cards need a scripted cell. Without one, this throws.
                var cell = card.GetCoords(grid)!.Value;
                enemies.Add(new PlacedUnit(100 + enemies.Count, card.CardId, new Coords(cell.Row, cell.Col)) { LevelIndex = card.LevelIndex });
            }

            var (ownCastle, enemyCastle) = (rules.GetCastleHp(round, isOpponent: false, []), rules.GetCastleHp(round, isOpponent: true, []));
            var fight = new FightSim(new FightInput
            {
                Content = content, Field = field, Seed = seed, RoundIndex = round, Speed = rules.Speed, Abort = rules.Abort, Blue = own, Red = enemies,
                BlueCastleHp = ownCastle, RedCastleHp = enemyCastle,
            });
            var frames = rules.Speed.GetFrames(rules.GetFightDuration(round));
            // Step does the work in the condition. The fight ends when its time is up, it is
            // aborted or Step returns false.
            while (fight.Frame < frames && fight.AbortReason == null && fight.Step())
            {
            }

            // Compares the percentages of health left, as the castles may start with different
            // values. They are whole numbers, so 505 of 1000 against 50 of 100 is a tie at 50,
            // which isn't a win.
            if (fight.BlueCastleHp * 100 / ownCastle <= fight.RedCastleHp * 100 / enemyCastle)
            {
                return false;
            }
        }

        return true;
    }
}
