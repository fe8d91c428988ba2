using System.Text.RegularExpressions;
using Kesh.Content.Battle;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Economy;
using Kesh.Content.Records;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds texts that repeat a name or a number of another record and became wrong when that record was changed.
/// </summary>
/// <remarks>
/// Authors word their texts freely, so a text is only wrong if it names something else. Only English texts are compared
/// with names, because other languages change their endings. <see cref="ValuePacker"/> checks that all languages have
/// the same numbers.
/// </remarks>
internal static class TextRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        foreach (var emoji in storage.Emojis.Values)
        {
            CheckOrigin(emoji, emoji.Description, storage, report);
        }

        foreach (var part in storage.Avatars.Values.Concat<IAvatarPart>(storage.AvatarFrames.Values))
        {
            CheckOrigin((ContentEntity)part, part.Description, storage, report);
        }

        foreach (var quest in storage.Quests.Values)
        {
            CheckTask(quest, quest.Description, quest.Target, false, report);
        }

        foreach (var task in storage.ChallengeTasks.Values)
        {
            CheckTask(task, task.Title, task.Target, task.IsTrigger, report);
        }

        foreach (var task in storage.Challenges.Values.SelectMany(static challenge => challenge.Stages).SelectMany(static stage => stage.Tasks))
        {
            CheckTask(task, task.Title, task.TaskId?.Target, task.TaskId?.IsTrigger == true, report);
        }

        foreach (var task in storage.AdventureTasks.Values)
        {
            task.Stages.ForEach(stage => CheckTask(task, task.Title, stage.Target, false, report));
        }
    }

    /// <summary>
    /// Checks a description that contains "reaching 370 spoons" or "from the Winter Pass". The rating or the pass must
    /// really give the emoji, avatar or frame.
    /// </summary>
    private static void CheckOrigin(ContentEntity prize, string text, Storage storage, RuleReport report)
    {
        var currency = storage.MoneyTypes.Values.FirstOrDefault(static type => type.Code == (int)MoneyId.Rating)?.Title ?? "";
        var claimed = TextPlaces.NumbersOf(string.Concat(Regex.Matches(text, $@"reaching [\d,]+ {Regex.Escape(currency)}", RegexOptions.IgnoreCase)));
        var ratings = storage.Leagues.Values.SelectMany(static league => league.RatingRewards).Where(reward => Gives(reward.Bonus, prize))
            .Select(static reward => $"{reward.Rating}").ToList();
        report.That(claimed.Count == 0 || claimed.Overlaps(ratings), prize,
            $"\"{text}\" is wrong: {(ratings.Count == 0 ? "no league gives it" : $"players get it at {string.Join(" and ", ratings)}")}");

        // Several passes can have the same title.
        var passes = storage.BattlePassSeasons.Values
            .Where(season => season.Title != "" && text.Contains($"from the {season.Title}", StringComparison.OrdinalIgnoreCase)).ToList();
        var premium = storage.BattlePassSettings.PremiumBankItem?.Title is { Length: > 0 } title && text.Contains(title) ? title : null;
        report.That(
            passes.Count == 0 || passes.SelectMany(static pass => pass.Stages)
                .Any(stage => Gives(stage.PremiumBonus, prize) || (premium == null && Gives(stage.Bonus, prize))),
            prize, $"\"{text}\" is wrong: the pass doesn't give it{(premium == null ? "" : $" with the {premium}")}");
    }

    private static bool Gives(Bonuses? bundle, ContentEntity prize) => RewardRules.PartsOf([bundle]).Any(part => prize == part switch
    {
        Bonus.BonusEmoji emoji => emoji.EmojiId,
        Bonus.BonusAvatar avatar => avatar.AvatarId,
        Bonus.BonusAvatarFrame frame => (ContentEntity?)frame.AvatarFrameId,
        _ => null,
    });

    /// <summary>
    /// Checks that the text of a task doesn't name another card, treasure map or modifier than the task is about, or a
    /// wrong number. Authors may also describe it in their own words.
    /// </summary>
    /// <remarks>
    /// Leagues, currencies and rarities aren't compared, because good texts also name others, such as "Leave Lower
    /// Simmer behind" or "Spend 300 pennies. Sugar doesn't count".
    /// </remarks>
    private static void CheckTask(object task, string text, TargetQuests? target, bool isTrigger, RuleReport report)
    {
        ContentEntity? subject = target?.Data switch
        {
            StructHaveCardInFight asked => asked.CardId,
            StructTakeCard asked => asked.CardId,
            StructCardLevel asked => asked.CardId,
            StructCardUpgrade asked => asked.CardId,
            StructTreasureMap asked => asked.ObjectId,
            StructAdventureModifier asked => asked.ObjectId,
            _ => null,
        };
        if (subject != null && !Names(text, subject))
        {
            var other = report.Records.All.OfType<ContentEntity>().FirstOrDefault(record => record.GetType() == subject.GetType() && Names(text, record));
            report.That(other == null, task, $"\"{text}\" names {other?.Title}, but this is about {subject.Title}");
        }

        // The goal itself is checked with the other rules for quests.
        var goal = (int)(report.Records.PlaceOf(target ?? task)?["value"]?.Number ?? 0);
        var count = target?.Data switch
        {
            StructHaveCardInFight asked => asked.Quantity,
            StructInteger asked => asked.ObjectId,
            _ when isTrigger => goal,
            _ => 0,
        };
        var numbers = TextPlaces.NumbersOf(text);
        report.That(count <= 1 || numbers.Contains($"{count}") || numbers.IsSubsetOf([$"{goal}"]), task,
            $"\"{text}\" doesn't say this number: {count}, in digits");
    }

    /// <summary>Whether the text contains the record's title as whole words, in the same capital letters.</summary>
    private static bool Names(string text, ContentEntity record)
    {
        var name = record.Title.StartsWith("The ", StringComparison.Ordinal) ? record.Title[4..] : record.Title;
        return name != "" && Regex.IsMatch(text, $@"(?<!\w){Regex.Escape(name)}(?!\w)");
    }
}
