/*
 * Checks when PictureRules demands a picture and when it may be absent. The two theories mirror
 * each other: records in the first miss a picture and give exactly one problem that names the key,
 * while those in the second differ by a detail that makes the picture unnecessary. Check supplies
 * the bonuses and the card that the records refer to.
 */
using Kesh.Content.Compiler.Rules;

namespace Kesh.Content.Tests;

public class PictureRuleTests
{
    /// <summary>
    /// The bonus decides in some cases: an offer that looks like a chest but gives "gold" needs a
    /// widget, while the same offer with "box" doesn't. The bot's card has an "avatar", which
    /// doesn't make up for the missing "avatarSq".
    /// </summary>
    [Theory]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "mixed"}}}""", "\"widget\"")]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "video"}}}""", "\"widget\"")]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "chain"}}}""", "\"widget\"")]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "lootbox"}, "bonusId": "gold"}}""", "\"widget\"")]
    [InlineData("mobileBankItems", """{"one": {"id": 1, "bonusBuy": "gold", "price": {"choice": "inGame"}}}""", "\"imageForConfirmPopup\"")]
    [InlineData("communities", """{"one": {"id": 1, "languages": ["en"]}}""", "\"iconPath\"")]
    [InlineData("bots", """{"one": {"id": 1, "decks": [{"cards": [{"card": "bee"}]}]}}""", "\"avatarSq\"")]
    public void A_missing_picture_that_a_window_draws_is_reported(string template, string records, string key) =>
        Assert.Contains(key, Assert.Single(Check(template, records)));

    /// <summary>
    /// For bank items both conditions must hold before a picture is needed: a price inside the game
    /// and a bonus other than a chest. Each of the two cases here breaks one of them.
    /// </summary>
    [Theory]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "cards"}}}""")]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "lootbox"}, "bonusId": "box"}}""")]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "mixed"}, "type": {"choice": "bankDaily"}}}""")]
    [InlineData("offers", """{"one": {"id": 1, "visualType": {"choice": "mixed"}, "noGive": true}}""")]
    [InlineData("mobileBankItems", """{"one": {"id": 1, "bonusBuy": "gold", "price": {"choice": "external"}}}""")]
    [InlineData("mobileBankItems", """{"one": {"id": 1, "bonusBuy": "box", "price": {"choice": "inGame"}}}""")]
    [InlineData("communities", """{"one": {"id": 1}}""")]
    public void A_picture_that_no_window_draws_may_be_missing(string template, string records) => Assert.Empty(Check(template, records));

    /// <summary>
    /// The tested template is set last, so it would replace the bonuses or cards given here if it
    /// had the same name.
    /// </summary>
    private static List<string> Check(string template, string records) => EconomyRuleTests.Check(
        new()
        {
            ["bonuses"] = """
                {"gold": {"id": 1, "elements": [{"data": {"choice": "money"}}]}, "box": {"id": 2, "elements": [{"data": {"choice": "lootbox"}}]}}
                """,
            ["cards"] = """{"bee": {"id": 1, "avatar": "bee"}}""",
            [template] = records,
        },
        PictureRules.Check).ConvertAll(static problem => problem.Message);
}
