using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Rules;

/// <summary>Players meet these only where something else names them: what nothing names was forgotten in another file.</summary>
internal static class UseRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        Needs("cardTalents", storage.CardTalents.Values, "a card among its \"talents\", a buff or a modifier of the adventure");
        Needs("cardBuff", storage.CardBuffs.Values, "a talent, a bullet, a card or another buff");
        Needs("bots", storage.Bots.Values.Where(static bot => bot.TypeAsAdventure == null), "a league among its \"bots\"");
        Needs("adventureTasks", storage.AdventureTasks.Values, "the stage of an event");
        Needs("challengeTask", storage.ChallengeTasks.Values, "the stage of a challenge");
        Needs("battlePassSeason", storage.BattlePassSeasons.Values, "a season");
        Needs("seasonRewards", storage.SeasonRewards.Values, "a season");
        Needs("lootboxes", storage.Lootboxes.Values, "a reward");
        Needs("items", storage.Items.Values, "a reward");
        Needs("emoji", storage.Emojis.Values.Where(static emoji => !emoji.Basic), "a reward");
        Needs("avatars", storage.Avatars.Values.Where(static avatar => !avatar.IsBase), "a reward");
        Needs("avatarFrames", storage.AvatarFrames.Values.Where(static frame => !frame.IsBase), "a reward");

        void Needs(string template, IEnumerable<ContentEntity> records, string by)
        {
            foreach (var record in records)
            {
                report.That(report.IsNamed(template, record.Id), record, $"Nobody would ever meet this: {by} must name it");
            }
        }
    }
}
