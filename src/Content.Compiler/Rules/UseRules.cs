using Kesh.Content.Records;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Finds records that players can never meet, because no other record refers to them. Records that players keep, such
/// as profile pictures, aren't checked: they may stay in use when nothing gives them to players any more.
/// </summary>
internal static class UseRules
{
    public static void Check(Storage storage, RuleReport report)
    {
        Needs("cardTalents", storage.CardTalents.Values, "a card among its \"talents\", a buff or a modifier of the adventure");
        Needs("cardBuff", storage.CardBuffs.Values, "a talent, a bullet, a card or another buff");
        Needs("bots", storage.Bots.Values.Where(static bot => bot.TypeAsAdventure == null), "a league among its \"bots\"");
        Needs("challengeTask", storage.ChallengeTasks.Values, "the stage of a challenge");
        Needs("battlePassSeason", storage.BattlePassSeasons.Values, "a season");
        Needs("seasonRewards", storage.SeasonRewards.Values, "a season");

        void Needs(string template, IEnumerable<ContentEntity> records, string by)
        {
            foreach (var record in records)
            {
                report.That(report.IsNamed(template, record.Id), record, $"Nobody would ever meet this: {by} must name it");
            }
        }
    }
}
