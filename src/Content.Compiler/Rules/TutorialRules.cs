/*
 * Goes through a tutorial phase and yields a sentence for each broken rule, lazily, so nothing is
 * checked until the caller enumerates the result. Check first tests the rounds of a fight, then
 * the phrase, triggers and marked cells of each dialog. It hands battle dialogs to CheckTriggers,
 * which compares their triggers with the cards that the rounds give and the places that earlier
 * dialogs show. CheckTriggers returns sentences without a subject, and Check puts the dialog's
 * name before them. CheckCards is a separate entry for scripted rounds and shares only the cell
 * test with the rest.
 */
using Kesh.Content.Facts;
using HideType = Kesh.Content.Facts.BattleHideTriggerInfo.TriggerType;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds mistakes that would block or confuse players in the tutorial. The names of windows and buttons are checked
/// together with the screens' files.
/// </summary>
public static class TutorialRules
{
    /// <summary>Returns a sentence for each mistake.</summary>
    public static IEnumerable<string> Check(TutorialPhaseConf phase, FightModeInfo grid, Storage storage)
    {
        if (phase.PhaseType == PhaseType.Fight)
        {
            if (phase.FinishCondition != FinishCondition.FightFinish)
            {
                yield return "A fight ends with \"FightFinish\": the event comes after every fight, and would end the next phase too";
            }

            if (phase.Rounds.Count == 0)
            {
                yield return "A fight needs rounds";
            }

            // Exists stops at the first bad round, so several of them still give one sentence. An
            // empty list passes here and at the timer; only the rule above reports it.
            if (phase.Rounds.Exists(static round => round is not { PlayerCastleHp: > 0, EnemyCastleHp: > 0 }))
            {
                yield return "Both castles of a round have hit points";
            }

            if (phase.Rounds.Exists(static round => round.FightTimer <= 0f))
            {
                yield return "The \"fightTimer\" of a round is above 0";
            }
        }

        foreach (var dialog in phase.Dialogs.Concat<DialogInfo>(phase.DialogSequence))
        {
            // A missing phrase is recognized by its code coming back between exclamation marks:
            // "horn" gives "!horn!". Hidden dialogs may lack a phrase.
            if (!dialog.HideDialog && (dialog.PhraseCode == "" || storage.GetPhrase(dialog.PhraseCode) == $"!{dialog.PhraseCode}!"))
            {
                yield return $"\"{dialog.TechnicalName}\": there is no phrase \"{dialog.PhraseCode}\"";
            }

            foreach (var fault in (dialog as BattleDialogInfo) is { } shown ? CheckTriggers(shown, phase, grid) : [])
            {
                yield return $"\"{dialog.TechnicalName}\" {fault}";
            }

            var marks = dialog.Properties;
            // All seven cells are tested whatever the hand type is, so a cell that this type
            // doesn't use must be on the half too. Several wrong cells give one sentence.
            if (!Array.TrueForAll(
                [marks.From, marks.To, marks.Cell1, marks.Cell2, marks.Cell3, marks.CellCoords, marks.AnimateFromDeckToCellCoords],
                cell => IsOnHalf(cell, grid)))
            {
                yield return $"\"{dialog.TechnicalName}\" marks a cell beside the player's half";
            }
        }
    }

    private static IEnumerable<string> CheckTriggers(BattleDialogInfo dialog, TutorialPhaseConf phase, FightModeInfo grid)
    {
        // The two triggers have separate enums for their types, so each is compared here, before
        // the loop treats both alike.
        var isShownByMove = dialog.ShowTrigger.Type == BattleShowTriggerInfo.TriggerType.UnitMovedToCoords;
        var isHiddenByMove = dialog.HideTrigger.Type == HideType.UnitMovedToCoords;
        foreach (var (trigger, isMove) in new (BattleTriggerInfo, bool)[] { (dialog.ShowTrigger, isShownByMove), (dialog.HideTrigger, isHiddenByMove) })
        {
            if (isMove && !IsOnHalf(trigger.Coords, grid))
            {
                yield return "waits for a move that nobody can make: to a cell beside the player's half";
            }

            // HasCard looks at the rounds from 0 up to and including the trigger's round. With the
            // index 1, a card that comes in round 2 is too late.
            if (isMove && !HasCard(trigger, phase))
            {
                yield return $"waits for a move of the card {trigger.CardId}, which the player hasn't got by the round {trigger.RoundIndex}";
            }

            // Applies to every type of trigger, not just to moves. Without rounds there is no
            // valid range to name, so the test is skipped. With 3 rounds, the index 3 is reported
            // as outside 0 to 2.
            if (phase.Rounds.Count > 0 && (trigger.RoundIndex < 0 || trigger.RoundIndex >= phase.Rounds.Count))
            {
                yield return $"waits for the round {trigger.RoundIndex}: they count from 0 to {phase.Rounds.Count - 1}";
            }
        }

        switch (dialog.HideTrigger, dialog.Properties)
        {
            // HasCard keeps a card that the player lacks from being reported a second time.
            // FindPlace takes the last place that the dialogs before this one show for the card:
            // if one puts it on column 1 and a later one moves it to column 2, the hand must start
            // at column 2. If none shows a place, the result is null and the hand is reported.
            case ({ Type: HideType.UnitMovedToCoords } move, { HandType: HandType.AnimateFromCellToCell } hand)
                when HasCard(move, phase) && (hand.To != move.Coords || hand.From != FindPlace(move.CardId, dialog, phase) || hand.From == hand.To):
                yield return $"waits for a move of the card {move.CardId}, so its hand must show this move: "
                    + "from the cell where an earlier dialog has shown the card's place, to the cell for which it waits";
                break;
            // The hand can point to one cell only, so a round that gives 0 or 2 cards is reported.
            // An index outside the rounds yields null, which differs from 1 and is reported as
            // well.
            case ({ Type: HideType.SummonEnds } end, { HandType: HandType.AnimateFromDeckToCell })
                when phase.Rounds.ElementAtOrDefault(end.RoundIndex)?.PlayerSummonSequence.Count != 1:
                yield return $"shows one cell for all cards of the round {end.RoundIndex}, so the player must get exactly one card in it";
                break;
        }

        var closed = dialog.ShowTrigger.ClosedByTapDialogName;
        // The name is looked up in Dialogs alone; a dialog of DialogSequence with this name
        // doesn't count.
        if (dialog.ShowTrigger.Type == BattleShowTriggerInfo.TriggerType.DialogClosedByTap && !phase.Dialogs.Exists(other => other.TechnicalName == closed))
        {
            yield return $"waits for a dialog that isn't there: \"{closed}\"";
        }
    }

    /// <summary>Whether the player has got the trigger's card by its round.</summary>
    private static bool HasCard(BattleTriggerInfo trigger, TutorialPhaseConf phase) =>
        phase.Rounds.Take(trigger.RoundIndex + 1).Any(round => Gives(round, trigger.CardId));

    /// <summary>
    /// The comparison with true turns the null of a missing round into false, so callers may pass
    /// the result of ElementAtOrDefault. Cards of enemies and teammates don't count.
    /// </summary>
    private static bool Gives(TutorialRoundConf? round, int card) => round?.PlayerSummonSequence.Exists(entry => entry.CardId == card) == true;

    /// <summary>
    /// Returns the cell on which the player has placed a card if they have done what the dialogs before this one show.
    /// Null if these dialogs don't show a place for the card.
    /// </summary>
    private static Cell? FindPlace(int card, BattleDialogInfo dialog, TutorialPhaseConf phase) =>
        phase.Dialogs.TakeWhile(earlier => earlier != dialog).Select(earlier => (earlier.HideTrigger, earlier.Properties) switch
        {
            ({ Type: HideType.UnitMovedToCoords } move, _) => move.CardId == card ? move.Coords : (Cell?)null,
            ({ Type: HideType.SummonEnds or HideType.SummonsCount } end, { HandType: HandType.AnimateFromDeckToCell or HandType.Cell } hand)
                when Gives(phase.Rounds.ElementAtOrDefault(end.RoundIndex), card) =>
                hand.HandType == HandType.Cell ? hand.CellCoords : hand.AnimateFromDeckToCellCoords,
            _ => null,
        }).LastOrDefault(static place => place != null);

    /// <summary>Checks the cards of scripted rounds, in the tutorial and elsewhere.</summary>
    public static IEnumerable<string> CheckCards(IEnumerable<TutorialRoundConf> rounds, FightModeInfo grid, Storage storage)
    {
        // The cards of all four sides go through the same tests, so an enemy's cell must also lie
        // within the first half of the rows.
        foreach (var card in rounds.SelectMany(static round => round.PlayerSummonSequence
            .Concat(round.EnemySummonSequence).Concat(round.TeammateSummonSequence).Concat(round.SecondEnemySummonSequence)))
        {
            if (!storage.Cards.ContainsKey(card.CardId))
            {
                yield return $"There is no card {card.CardId}";
            }

            // A card without a cell passes. An unknown card is still tested here, so one entry can
            // give two sentences.
            if (card.Cell is { } cell && !IsOnHalf(cell, grid))
            {
                yield return $"The card {card.CardId} would stand beside the field";
            }
        }
    }

    /// <summary>
    /// Columns and rows count from 0, and the upper limits are excluded: with 8 rows, the rows 0 to
    /// 3 are on the half.
    /// </summary>
    private static bool IsOnHalf(Cell cell, FightModeInfo grid) =>
        cell is { Col: >= 0, Row: >= 0 } && cell.Col < grid.Cols && cell.Row < grid.Rows / 2;
}
