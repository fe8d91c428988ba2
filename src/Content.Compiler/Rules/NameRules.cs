using Kesh.Content.Economy;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Checks that the content has important records that the game's source finds by code or id, such as the currencies.
/// </summary>
internal static class NameRules
{
    private static readonly string[] PhraseCodes =
    [
        "localized_time_d", "localized_time_h", "localized_time_m", "localized_time_s", "localized_decimal_point",
        "Coop_matching_error", "battle_background_time_limit_reached", "battle_network_error",
        "cooppvp_collapse_limit_reached", "battle_collapse", "BattlePass_tmp_10", "BattlePass_tmp_11", "CardChanceInfo",
    ];

    private static readonly string[] SkillCodes =
    [
        Skill.LeagueRating, Skill.LeagueRatingMax, Skill.BattlePassScores, Skill.BattlePassScoresCap, Skill.BattlePassPremium,
        Skill.CommonMapLimit,
    ];

    /// <summary>Codes of gems, gold, tokens, keys, event points, rating and double tokens.</summary>
    private static readonly int[] MoneyCodes = [1, 2, 3, 4, 5, 6, 7];

    public static void Check(Storage storage, RuleReport report)
    {
        Needs("phrases", "phrase", PhraseCodes, storage.Phrases.Values.Select(phrase => phrase.Code));
        Needs("skills", "skill", SkillCodes, storage.Skills.Values.Select(skill => skill.Code));
        Needs("moneyTypes", "currency with the code", MoneyCodes, storage.MoneyTypes.Values.Select(type => type.Code));
        Needs(
            "mailing", "letter of the type \"template\" with the id", [.. Enum.GetValues<Letters>().Select(static letter => (int)letter)],
            storage.Mailings.Values.Where(static mailing => mailing.Type == Mailing.TypeE.template).Select(static mailing => mailing.Id));
        Needs("cardRarity", "rarity", ["Common", "Rare", "Epic", "Legend"], storage.CardRaritys.Values.Select(rarity => rarity.Rarity));

        // Players without a language of their own get English, so they must also be able to return to it.
        Needs(
            "languages", "ready language", [Languages.First],
            storage.Languages.Values.Where(static language => language.IsReady).Select(static language => language.Language));
        Needs("platforms", "platform", ["android"], storage.Platforms.Values.Select(platform => platform.Code));

        foreach (var language in storage.Languages.Values)
        {
            report.That(language.Language.All(char.IsAsciiLetter), language,
                $"The game can't load the language \"{language.Language}\": use a code of letters only, such as \"pt\"");
        }

        void Needs<T>(string template, string what, T[] needed, IEnumerable<T> there)
        {
            foreach (var code in report.IsAuthored(template) ? needed.Except(there) : [])
            {
                report.ThatFile(false, template, $"The game asks for the {what} \"{code}\": it must be here");
            }
        }
    }
}
