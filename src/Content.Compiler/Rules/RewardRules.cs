using Kesh.Content.Compiler.Source;
using Kesh.Content.Economy;

namespace Kesh.Content.Compiler.Rules;

/// <summary>
/// Screens show the first element of a bundle, and most of them draw only some kinds of rewards. Of any other the player
/// would see an empty place.
/// </summary>
internal static class RewardRules
{
    private const string RandomCard = "random card";
    private const string SeasonPoints = "points of the season";
    private const string DoubleTokens = "double tokens";
    private const int DoubleToken = (int)MoneyId.DoubleToken;

    public static void Check(ContentSource source, Problems problems)
    {
        foreach (var template in source.Templates)
        {
            CheckCards(template.Root);
        }

        foreach (var (_, quest, _, _) in source["quests"].Records)
        {
            Draws("A quest's row", First(quest["bonusId"]), quest, SeasonPoints, DoubleTokens);
        }

        foreach (var stage in Parts("battlePassSeason", "stages"))
        {
            Draws("The season's pass", First(stage["bonus"]), stage, "money", DoubleTokens, "card", RandomCard, "lootbox", "emoji");
            Draws("The season's pass", First(stage["premiumBonus"]), stage, "money", DoubleTokens, "card", RandomCard, "lootbox", "emoji");
        }

        foreach (var reward in Parts("leagues", "ratingRewards"))
        {
            Draws("The ladder of leagues", First(reward["bonus"]), reward, "money", DoubleTokens, "card", "lootbox", "emoji", "avatar", "avatarFrame");
        }

        foreach (var step in Parts("adventures", "progress"))
        {
            Draws("The progress of an event", step["reward"], step, "money", DoubleTokens, "card", RandomCard, "lootbox");
        }

        foreach (var stage in Parts("challenge", "stages"))
        {
            Draws("The stage of a challenge", stage["reward"], stage, "lootbox");
            foreach (var task in stage["tasks"]?.Items ?? [])
            {
                Draws("The task of a challenge", task["reward"], task, "money", DoubleTokens, "card", RandomCard);
            }
        }

        void CheckCards(SourceNode? node)
        {
            if (node?["choice"] is { Text: "card" } && node["cardId"] is null && node["rarity"] is null)
            {
                problems.Add(node, "A reward of cards needs a \"cardId\" or a \"rarity\"");
            }

            node?.Items.ForEach(CheckCards);
            node?.Members.ForEach(member => CheckCards(member.Value));
        }

        IEnumerable<SourceNode> Parts(string template, string key) =>
            source[template].Records.SelectMany(record => record.Value[key]?.Items ?? []);

        SourceNode? First(SourceNode? bundle) => source.Follow("bonuses", bundle)?["elements"]?.Items.FirstOrDefault()?["data"];

        void Draws(string screen, SourceNode? reward, SourceNode place, params string[] kinds)
        {
            if (reward != null && KindOf(reward) is var kind && !kinds.Contains(kind))
            {
                problems.Add(place, $"{screen} can't draw this reward, \"{kind}\", only {string.Join(", ", kinds)}");
            }
        }

        string? KindOf(SourceNode reward) => reward["choice"]?.Text switch
        {
            "card" when reward["cardId"] is null => RandomCard,
            "skill" when reward["skill"]?.Text == "BATLLE_PASS_SCORES" => SeasonPoints,
            "money" when CodeOf(reward["moneyType"]) == DoubleToken => DoubleTokens,
            var kind => kind,
        };

        // A currency may stand here by its name.
        double? CodeOf(SourceNode? currency) => currency is { Kind: SourceKind.Text }
            ? source["moneyTypes"].CodeOf(currency.Text, "code")?.Number
            : currency?.Number;
    }
}
