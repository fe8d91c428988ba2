using Kesh.Content.Battle;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Compiler.Source;
using Kesh.Content.Economy;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Whatever players are asked to do can be done.</summary>
internal static class QuestRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        var unlocked = storage.Leagues.Values.SelectMany(static league => league.Cards).Select(id => storage.Cards.GetValueOrDefault(id))
            .OfType<Cards>().ToHashSet();
        foreach (var target in report.Records.All.OfType<TargetQuests>().Where(static target => target.Data != null))
        {
            report.That(target.IsPossible, target, $"Nothing that players do counts for {target.TargetTypesChoice} yet");
            if (FindFault(target, storage, unlocked) is { } fault)
            {
                report.That(false, target, $"Nobody can do this: {fault}");
            }
        }

        foreach (var quest in storage.Quests.Values)
        {
            Says(quest.Description, report.Records.PlaceOf(quest.Target)?["value"], quest);
        }

        foreach (var task in storage.Challenges.Values.SelectMany(static challenge => challenge.Stages).SelectMany(static stage => stage.Tasks))
        {
            Says(task.Title, report.Records.PlaceOf(task)?["goal"], task);
        }

        void Says(string text, SourceNode? goal, object record)
        {
            // What is to be done once may say another number: "Win 3 duels in a row".
            var numbers = TextPlaces.NumbersOf(text);
            report.That(numbers.Count == 0 || goal is not { Number: > 1 } || numbers.Contains(goal.Describe()), record,
                $"\"{text}\" doesn't say how much is to be done: {goal?.Describe()}");
        }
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

    /// <summary>As players count levels: a card that was never improved has the first.</summary>
    private static int HighestLevel(Cards? card, CardRarity? rarity, Storage storage) =>
        storage.CardRaritys.Values.Where(each => (card?.Rarity ?? rarity ?? each) == each).Select(static each => each.Upgrades.Count + 1).DefaultIfEmpty().Max();
}
