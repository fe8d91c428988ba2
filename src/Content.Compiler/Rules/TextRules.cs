using System.Text.RegularExpressions;
using Kesh.Content.Compiler.Packing;
using Kesh.Content.Economy;
using Kesh.Content.Records;
using static Kesh.Content.Economy.TargetQuests;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds texts that repeat a name or a number of another record and became wrong when that record was changed.
/// </summary>
/// <remarks>
/// Only English texts are compared with names, because other languages change their endings. <see cref="ValuePacker"/>
/// checks that all languages have the same numbers.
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
    /// Checks that a description such as "For reaching 370 spoons" or "From the Winter Pass" says how players really
    /// get the emoji, avatar or frame.
    /// </summary>
    private static void CheckOrigin(ContentEntity prize, string text, Storage storage, RuleReport report)
    {
        var currency = storage.MoneyTypes.Values.FirstOrDefault(static type => type.Code == (int)MoneyId.Rating)?.Title ?? "";
        var claimed = TextPlaces.NumbersOf(string.Concat(Regex.Matches(text, $@"[\d,]+ {Regex.Escape(currency)}", RegexOptions.IgnoreCase)));
        var ratings = storage.Leagues.Values.SelectMany(static league => league.RatingRewards).Where(reward => Gives(reward.Bonus, prize))
            .Select(static reward => $"{reward.Rating}").ToList();
        report.That(claimed.Count == 0 || claimed.SetEquals(ratings), prize,
            $"\"{text}\" is wrong: {(ratings.Count == 0 ? "no league gives it" : $"players get it at {string.Join(" and ", ratings)}")}");

        var spoon = storage.BattlePassSettings.PremiumBankItem?.Title;
        foreach (var season in storage.BattlePassSeasons.Values.Where(season => season.Title != "" && text.Contains(season.Title)))
        {
            var isPremium = spoon != null && text.Contains(spoon);
            report.That(season.Stages.Exists(stage => Gives(isPremium ? stage.PremiumBonus : stage.Bonus, prize)), prize,
                $"\"{text}\" is wrong: the {season.Title} doesn't give it {(isPremium ? "with" : "without")} the {spoon}");
        }
    }

    private static bool Gives(Bonuses? bundle, ContentEntity prize) => bundle?.Elements.Exists(element => prize == element.Data.Data switch
    {
        Bonus.BonusEmoji emoji => emoji.EmojiId,
        Bonus.BonusAvatar avatar => avatar.AvatarId,
        Bonus.BonusAvatarFrame frame => (ContentEntity?)frame.AvatarFrameId,
        _ => null,
    }) == true;

    /// <summary>Checks that the text of a task names the card, the league or whatever else the task is about.</summary>
    private static void CheckTask(object task, string text, TargetQuests? target, bool isTrigger, RuleReport report)
    {
        ContentEntity?[] named = target?.Data switch
        {
            StructHaveCardInFight asked => [asked.CardId, asked.CardRarity],
            StructTakeCard asked => [asked.CardId],
            StructCardLevel asked => [asked.CardId, asked.Rarity],
            StructCardUpgrade asked => [asked.CardId, asked.Rarity],
            StructCardCollect asked => [asked.ObjectId],
            StructMoney asked => [asked.ObjectId],
            StructLeague asked => [asked.Value],
            StructTreasureMap asked => [asked.ObjectId],
            StructAdventureModifier asked => [asked.ObjectId],
            _ => [],
        };
        foreach (var name in named.OfType<ContentEntity>().Select(static record => record.Title))
        {
            report.That(text.Contains(name.StartsWith("The ", StringComparison.Ordinal) ? name[4..] : name, StringComparison.OrdinalIgnoreCase), task,
                $"\"{text}\" doesn't say what it is about: {name}");
        }

        // The goal itself is checked with the other rules for quests.
        var count = target?.Data switch
        {
            StructHaveCardInFight asked => asked.Quantity,
            StructInteger asked => asked.ObjectId,
            _ when isTrigger => (int)(report.Records.PlaceOf(target!)?["value"]?.Number ?? 0),
            _ => 0,
        };
        var numbers = TextPlaces.NumbersOf(text);
        report.That(count <= 1 || numbers.Count == 0 || numbers.Contains($"{count}"), task, $"\"{text}\" doesn't say this number: {count}");
    }
}
