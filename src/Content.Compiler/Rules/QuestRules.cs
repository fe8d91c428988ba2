using Kesh.Content.Battle;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Finds quests and other tasks that no player can do, and texts that name a wrong number.</summary>
internal static class QuestRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        var unlocked = storage.Leagues.Values.SelectMany(static league => league.Cards).Select(id => storage.Cards.GetValueOrDefault(id))
            .OfType<Cards>().ToHashSet();
        foreach (var target in report.Records.All.OfType<TargetQuests>().Where(static target => target.Data != null))
        {
            if (FindFault(target, storage, unlocked) is { } fault)
            {
                report.That(false, target, $"Nobody can do this: {fault}");
            }
        }

        foreach (var quest in storage.Quests.Values)
        {
            var life = ShortestLife(quest.Type);
            report.That(quest.Target is not { TargetTypesType: TargetTypesE.LOGIN or TargetTypesE.LOGINCHAIN, Data: StructValue days }
                || days.Value <= life, quest,
                $"Nobody can do this: after fewer days ({life}) another quest takes its place");
            Says(quest.Description, report.Records.PlaceOf(quest.Target)?["value"], quest);
        }

        foreach (var task in storage.Challenges.Values.SelectMany(static challenge => challenge.Stages).SelectMany(static stage => stage.Tasks))
        {
            Says(task.Title, report.Records.PlaceOf(task)?["goal"], task);
        }

        void Says(string text, SourceNode? goal, object record)
        {
            // Don't check the text of a task that only has to be done once. Its number may mean something else, as in
            // "Win 3 duels in a row".
            var numbers = TextPlaces.NumbersOf(text);
            report.That(numbers.Count == 0 || goal is not { Number: > 1 } || numbers.Contains(goal.Describe()), record,
                $"\"{text}\" doesn't say how much is to be done: {goal?.Describe()}, in digits");
        }
    }

    /// <summary>
    /// Checks that tasks about the tutorial refer to phases and steps that exist, and that new players can do the
    /// career's first stage in it.
    /// </summary>
    public static void CheckTutorial(IReadOnlyList<TutorialPhaseConf> phases, RuleReport report)
    {
        // The tutorial waits for the chest of this stage, so further tasks would block it.
        var isLed = phases.SelectMany(static phase => phase.DialogSequence)
            .Any(static dialog => dialog.Properties.HandTypeScreenButtonSelector is { Screen: "Quests", Role: "Take" });
        if (isLed && report.Records.All.OfType<Challenge>().MinBy(static challenge => challenge.Id)?.Stages.FirstOrDefault() is { } first)
        {
            report.That(
                first.Tasks is [{ Goal: 1, TaskId.Target.Data: StructCardUpgrade { Value: 1, CardId: null, Rarity: null, Level: "" } }], first,
                "The tutorial leads new players through this stage, so its only task must be to upgrade any one card: put other tasks into the next stage");
        }

        foreach (var settings in report.Records.All.OfType<BattlePassSettings>())
        {
            report.That(settings.MinTutorialPhaseIndex <= phases.Count, settings,
                $"\"minTutorialPhaseIndex\" is at most {phases.Count}, the number of the tutorial's phases: else nobody would ever get the battle pass");
        }

        foreach (var target in report.Records.All.OfType<TargetQuests>())
        {
            if (target.Data is not StructTutorial asked)
            {
                continue;
            }

            if (phases.ElementAtOrDefault(asked.PhaseIndex) is not { } phase)
            {
                report.That(false, target, $"The tutorial has no phase {asked.PhaseIndex}: they count from 0 to {phases.Count - 1}");
                continue;
            }

            var steps = phase.Dialogs.Concat<DialogInfo>(phase.DialogSequence).Select(dialog => $"{phase.TechnicalName}_{dialog.TechnicalName}").ToList();
            report.That(asked.Step == "" || steps.Contains(asked.Step), target,
                $"The tutorial's phase {asked.PhaseIndex} has no step \"{asked.Step}\"{Problems.Suggest(asked.Step, steps)}");
        }
    }

    /// <summary>
    /// Returns the shortest time after which other quests replace those of this type, in days; int.MaxValue if they
    /// stay.
    /// </summary>
    private static int ShortestLife(QuestTypes? type)
    {
        if (type is not { Behaviour: QuestTypes.BehaviourE.replace })
        {
            return int.MaxValue;
        }

        var week = Enumerable.Range(0, 14).Where(day => type.IsResetDay((DayOfWeek)(day % 7))).ToList();
        return week.Zip(week.Skip(1), static (one, next) => next - one).DefaultIfEmpty(int.MaxValue).Min();
    }

    private static string? FindFault(TargetQuests target, Storage storage, HashSet<Cards> unlocked) => target.Data switch
    {
        StructValue { Value: var level } when target.TargetTypesType == TargetTypesE.CASTLELEVEL =>
            AtMost(level, storage.CastleSettings.Levels.Select(static step => step.Level).DefaultIfEmpty().Max(), "castles end at level"),
        StructCardLevel { Value: var level } asked when target.TargetTypesType == TargetTypesE.CARDLEVEL =>
            FindFault(asked.CardId, unlocked) ?? AtMost(level, HighestLevel(asked.CardId, asked.Rarity, storage), "such cards end at level"),
        StructCardLevel asked => FindFault(asked.CardId, unlocked),
        StructCardUpgrade asked => FindFault(asked.CardId, unlocked),
        StructTakeCard asked => FindFault(asked.CardId, unlocked),
        StructHaveCardInFight asked => FindFault(asked.CardId, unlocked) ?? AtMost(
            asked.Quantity,
            Math.Min(storage.GameSettings.DeckSize, unlocked.Count(card => (asked.CardId ?? card) == card && (asked.CardRarity ?? card.Rarity) == card.Rarity)),
            "the most such cards in a deck are"),
        StructAdventureModifier { ObjectId: { } modifier } asked =>
            AtMost(asked.Rank, modifier.Ranks.Select(static rank => rank.Rank).DefaultIfEmpty().Max(), "the modifier ends at rank"),
        _ => null,
    };

    private static string? FindFault(Cards? card, HashSet<Cards> unlocked) =>
        card == null || unlocked.Contains(card) ? null : $"no league unlocks the card {card.Id}";

    private static string? AtMost(int asked, int highest, string words) => asked <= highest ? null : $"{words} {highest}";

    /// <summary>
    /// Returns the highest level that the card, or any card of the rarity, can reach. Levels count from 1, as players
    /// see them.
    /// </summary>
    private static int HighestLevel(Cards? card, CardRarity? rarity, Storage storage) =>
        storage.CardRaritys.Values.Where(each => (card?.Rarity ?? rarity ?? each) == each)
            .Select(static each => each.Upgrades.Count + 1).DefaultIfEmpty().Max();
}
